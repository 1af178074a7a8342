#pragma once
// The units that skills and actions reach. Each E_TARGETRANGETYPE has a TargetRange, which describes how they are
// found.
#include "engine/engine.h"
#include "tables/skill_tables.h"

class BattleAIProcess;
class BattleCharacter;

struct TargetRange {
  enum class Area { Nobody, Target, Self, Friends, Enemies, AroundSelf, AroundTarget, SelfAndAround, Line, Shape };

  E_TARGETRANGETYPE type{};
  Area area = Area::Nobody;
  bool needs_reach = false;  // a skill starts only while the unit's current target is within attack range
  int cells = 0;             // radius of AroundSelf, AroundTarget and SelfAndAround
  // Finds the target of the skill or action, such as the weakest enemy. Null for ranges that use the unit's current
  // target.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& seeker, Ref<BattleCharacter> active) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // All units that are reached when `active` acts on `target`. `line` is only used for Area::Line: the cells of the
  // skill.
  List<Ref<BattleCharacter>> UnitsInRange(
      Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const;
};

// Whether a skill or action for this team, as seen from `active`, applies to the other unit.
bool IsInTeam(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
