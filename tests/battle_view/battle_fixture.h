#pragma once
#include "protocol/battle_round_generated.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/lobby/screens.h"

namespace tests {

struct BattleScreenTest : Screens {
  static BattleUI& screen() { return *Battle().battleUI; }
  static CardDragManager& drag() { return *CardDragManager::Instance(); }
  static Slot& Hand(int index) { return *screen().UISlotList[index]; }
  static Slot& Cell(int index) { return *screen().UIWorldSlotList[index]; }
};

}  // namespace tests
