#pragma once
#include "engine/amount.h"

// What one side did in a round.
struct UserRoundResultInfo {
  int BattleCharacterDamage = 0, SoulChargedDamage = 0;
  int SoulChargedCount = -1;  // -1: not set

  int TotalDamage() const { return ClampedSum(BattleCharacterDamage, SoulChargedDamage); }
  void ResetData() { *this = {}; }
};
