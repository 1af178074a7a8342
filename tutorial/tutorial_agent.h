#pragma once
#include <array>

#include "battle/card_info.h"
#include "core/singleton_mono.h"
#include "protocol/enums.h"

class Slot;
class TutorialBattleUI;
class TutorialLobbyUI;

// Opens the tutorial's pages in the first battle and in the lobby. Also runs a practice match, in which it does the
// work of the server and of the opponent. At present, the game never starts this match.
class TutorialAgent : public CSingletonMono<TutorialAgent> {
 public:
  Ref<TutorialBattleUI> tutorialBattleUI;
  Ref<TutorialLobbyUI> tutorialLobbyUI;

  // ---- the practice match ----
  std::array<int, 4> EnemyList{1021000, 1004000, 1022000, 1001000};  // IDs of the opponent's cards
  std::array<int, 4> EnemyPos{22, 27, 28, 29};                       // the cells in which these cards are placed
  int PerfectWin = 0;  // number of rounds that the player has won with five living units
  int CurRound = 0;
  bool skip = false;  // true: the player doesn't want to wait until the time for placing cards is over

  // ---- the tutorial's pages ----
  void StartMazeTutorial();  // despite its name, opens the tutorial's page in the first battle
  void StartLobbyTutorial();

  // These functions explain a page to players who see it for the first time.
  void StartMazeUI();
  void StartCoopUI();
  void StartEventModeUI();

  // ---- the practice match (tutorial_match.cpp) ----
  void StartPVPTutorial();
  Routine StartWait();   // introduces the players, deals the first cards, and then runs RoundWait
  Routine RoundWait();   // waits until the time for placing cards is over, and then calls RoundStart
  Routine RoundStart();  // starts the fight
  void RoundEnd(BattleResultType result, bool is_perfect);
  // Shows the result of the round, and then starts the next round or ends the match. The opponent loses `damage` life,
  // even after winning the round. If `uses_soul_charges` is true, the player's soul charges do a part of this damage.
  Routine RoundEndEffect(BattleResultType result, int damage, bool uses_soul_charges);
  void CreateCard();  // draws a card for the player, who pays for it with soul points
  CardInfo RandomCard(bool prefers_character) const;
  void CreateCharacter(int unit_id, Ref<Slot> cell);

  void OnDestroyed() override;

 private:
  TutorialLobbyUI& OpenLobbyPage();
  void ShowResult();
};
