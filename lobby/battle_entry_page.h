#pragma once
#include "ui/page_ui.h"

// Base of the pages from which battles are entered, and to which the player returns afterwards.
class BattleEntryPage : public PageUI {
 public:
  // Shows how the rewards of the last battle fly to their counters in the lobby. Can be called in each frame: it does
  // this only once after each battle.
  static void ShowLastBattleRewards();
};
