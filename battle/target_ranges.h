#pragma once
// Which units skills and actions reach: one TargetRange for each E_TARGETRANGETYPE.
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
  // Finds the range's own target. Null when that is the unit's current target.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& seeker, Ref<BattleCharacter> active) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // All units in the range when `active` acts on `target`. `line`: the cells of the skill, for Area::Line.
  List<Ref<BattleCharacter>> Covers(
      Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const;
};

bool IsAdmitted(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
