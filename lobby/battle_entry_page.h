#pragma once
#include "ui/page_ui.h"

// Base of the pages on which battles are chosen, and to which the player comes back from them.
class BattleEntryPage : public PageUI {
 public:
  // What the last battle gave flies to the lobby's counters, once.
  static void CheckRewards();
};
