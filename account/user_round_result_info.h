#pragma once
#include "engine/amount.h"

// The damage that one side suffered in a round, and the soul charges that it had.
struct UserRoundResultInfo {
  int BattleCharacterDamage = 0, SoulChargedDamage = 0;  // from the other side's characters, and from its soul charges
  int SoulChargedCount = -1;                             // -1: unknown

  int TotalDamage() const { return ClampedSum(BattleCharacterDamage, SoulChargedDamage); }
  void ResetData() { *this = {}; }
};
