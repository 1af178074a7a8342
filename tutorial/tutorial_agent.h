#pragma once
#include "core/singleton_mono.h"
#include "protocol/enums.h"

// Lies over the screen of the scripted battle.
class TutorialBattleUI : public Component {
 public:
  bool Combine = false;  // the player may combine cards now
};

// Leads a new player through the first battle and the lobby.
class TutorialAgent : public CSingletonMono<TutorialAgent> {
 public:
  bool skip = false;  // the player doesn't wait for the set-up's end
  Ref<TutorialBattleUI> tutorialBattleUI;

  void StartLobbyTutorial() {}

  // ---- the scripted battle, in which it stands in for the server ----
  void StartMazeTutorial();
  void CreateCard();
  void RoundEnd(BattleResultType resultType, bool perfectWin);
};
