#pragma once
#include "core/managed_prefab.h"

// A character on the battle grid.
class BattleCharacter : public ManagedPrefab {
 public:
  int CharacterGradeID = 0;  // its card, with rating and level
};
