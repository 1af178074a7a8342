#pragma once
#include "engine/amount.h"

// The damage that one side suffered in a round of a battle. In some rounds, the winner also does damage with soul
// charges, which players buy during the battle.
struct UserRoundResultInfo {
  int BattleCharacterDamage = 0;  // damage by the other side's characters
  int SoulChargedDamage = 0;      // damage by the other side's soul charges
  int SoulChargedCount = -1;      // how many soul charges this side itself had in the round; -1 if unknown

  int TotalDamage() const { return ClampedSum(BattleCharacterDamage, SoulChargedDamage); }
  void ResetData() { *this = {}; }
};
