#pragma once
#include "ui/page_ui.h"

// Base of the pages from which the player enters battles and to which they return afterwards.
class BattleEntryPage : public PageUI {
 public:
  // Lets the rewards of the last battle fly to the lobby's amounts. It can be called in each frame: the rewards are
  // shown only once.
  static void CheckRewards();
};
