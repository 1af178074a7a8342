#pragma once
#include "engine/clamped_int.h"

// The damage that one side suffered in a round of a battle. Players can buy soul charges during a battle. In some
// rounds, the winner's soul charges increase the damage to the loser.
struct UserRoundResultInfo {
  int BattleCharacterDamage = 0;  // damage by the other side's characters
  int SoulChargedDamage = 0;      // damage by the other side's soul charges
  int SoulChargedCount = -1;      // soul charges that this side had before the result; -1 if unknown

  int TotalDamage() const { return ClampedSum(BattleCharacterDamage, SoulChargedDamage); }
  void ResetData() { *this = {}; }
};
