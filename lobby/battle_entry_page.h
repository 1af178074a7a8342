#pragma once
#include "ui/page_ui.h"

// Base of the pages from which battles are entered, and to which the player returns afterwards.
class BattleEntryPage : public PageUI {
 public:
  // Lets the rewards of the last battle fly to their counters in the lobby. Can be called in each frame, since each
  // reward is shown only once.
  static void ShowLastBattleRewards();
};
