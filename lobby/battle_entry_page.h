#pragma once
#include "ui/page_ui.h"

// Base of the pages from which battles are entered, and to which the player returns afterwards.
class BattleEntryPage : public PageUI {
 public:
  // Starts the animation in which the rewards of the last battle, such as gold, fly to their counters on the screen.
  // Can be called in each frame, since each reward is shown only once.
  static void ShowLastBattleRewards();
};
