#pragma once
// Whom skills and actions reach: one row for each E_TARGETRANGETYPE.
#include "battle/battle_ai_process.h"

struct TargetRange {
  enum class Area { Nobody, Target, Me, Friends, Enemies, AroundMe, MeAndAround, TargetAndAround, Line, Shape };

  bool needs_reach = false;  // a skill starts only while its user could hit
  Area area = Area::Nobody;
  int cells = 0;  // around whom it counts from
  Ref<BattleCharacter> (*find)(
      const BattleAIProcess&, Ref<BattleCharacter>) = {};  // its target, when not the present one

  static const TargetRange& Of(E_TARGETRANGETYPE type);

  // All whom the area covers, seen from one who acts on a target. `line`: the cells of his skill.
  List<Ref<BattleCharacter>> Covers(Ref<BattleCharacter> active, Ref<BattleCharacter> target, E_TARGETRANGETYPE type,
      SKillApplyType team, const List<int>& line) const;
};

bool Admits(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
