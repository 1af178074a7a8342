#pragma once
// Finds the units that a skill or an action reaches. There is a TargetRange for each E_TARGETRANGETYPE.
#include "engine/engine.h"
#include "tables/skill_tables.h"

class BattleAIProcess;
class BattleCharacter;

struct TargetRange {
  // Line: the cells of the skill. Shape: the cells from GridManager::GetIncludeCellIndexRangeType.
  enum class Area { Nobody, Target, Self, Friends, Enemies, AroundSelf, AroundTarget, SelfAndAround, Line, Shape };

  E_TARGETRANGETYPE type{};
  Area area = Area::Nobody;
  bool needs_target_in_range = false;  // a skill starts only while the unit's current target is within attack range
  int radius = 0;                      // of AroundSelf, AroundTarget and SelfAndAround; in cells
  // Finds the target of the skill or action, such as the weakest enemy. Null for ranges that use the unit's current
  // target.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& seeker, Ref<BattleCharacter> active) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // All units that are reached when `active` acts on `target`. `line` is only used for Area::Line.
  List<Ref<BattleCharacter>> UnitsInRange(
      Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const;
};

// Whether a skill or action for this team, as seen from `active`, applies to the other unit.
bool IsInTeam(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
