#pragma once
#include "ui/page_ui.h"

// Base of the pages from which battles are entered, and to which the player returns afterwards.
class BattleEntryPage : public PageUI {
 public:
  // Shows how the rewards of the last battle, such as gold, fly to the numbers that they increase. Can be called in
  // each frame, since each reward is shown only once.
  static void ShowLastBattleRewards();
};
