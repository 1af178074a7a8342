#pragma once
#include <array>

#include "battle/card_info.h"
#include "core/singleton_mono.h"
#include "protocol/enums.h"

class Slot;
class TutorialBattleUI;
class TutorialLobbyUI;

// Leads a new player through the first battle and the lobby. In the tutorial's match it stands in for the server.
class TutorialAgent : public CSingletonMono<TutorialAgent> {
 public:
  Ref<TutorialBattleUI> tutorialBattleUI;
  Ref<TutorialLobbyUI> tutorialLobbyUI;

  // ---- the match ----
  std::array<int, 4> EnemyList{1021000, 1004000, 1022000, 1001000};  // cards of the opponent
  std::array<int, 4> EnemyPos{22, 27, 28, 29};                       // their cells
  int PerfectWin = 0, CurRound = 0;
  bool skip = false;  // the player has ended the set-up early

  void StartMazeTutorial();
  void StartLobbyTutorial();
  void StartMazeUI();
  void StartCoopUI();
  void StartEventModeUI();

  // ---- the match in place of the server (tutorial_match.cpp) ----
  void StartPVPTutorial();
  Routine StartWait();
  Routine RoundWait();
  Routine RoundStart();
  void RoundEnd(BattleResultType resultType, bool perfectWin);
  Routine RoundEndEffect(BattleResultType resultType, int TotalDamage, bool battleRound);
  void CreateCard();
  CardInfo RandomCard(bool Character) const;
  void CreateCharacter(int battleID, Ref<Slot> cardSlot);

  void OnDestroyed() override;

 private:
  TutorialLobbyUI& LobbyPage();
  void ShowResult();
};
