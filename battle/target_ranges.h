#pragma once
// Whom skills and actions reach: one row for each range of the tables.
#include "engine/engine.h"
#include "tables/skill_tables.h"

class BattleAIProcess;
class BattleCharacter;

struct TargetRange {
  enum class Area { Nobody, Target, Self, Friends, Enemies, AroundSelf, AroundTarget, SelfAndAround, Line, Shape };

  E_TARGETRANGETYPE type{};
  Area area = Area::Nobody;
  bool needs_reach = false;  // a skill starts only while its user could hit
  int cells = 0;             // around whom it counts from
  // Its target, when that is not whom the unit fights.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& seeker, Ref<BattleCharacter> active) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // All whom it covers, seen from one who acts on a target. `line`: the cells of his skill.
  List<Ref<BattleCharacter>> Covers(
      Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const;
};

bool IsAdmitted(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
