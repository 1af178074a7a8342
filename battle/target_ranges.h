#pragma once
// Finds the units that are reached by a skill or an action (an effect from the table ACTIONDATA). Each
// E_TARGETRANGETYPE has its own TargetRange.
#include "engine/engine.h"
#include "tables/skill_tables.h"

class BattleAIProcess;
class BattleCharacter;

struct TargetRange {
  enum class Area {
    Nobody,
    Target,
    Self,
    Friends,
    Enemies,
    AroundSelf,     // the acting unit's cell and the cells around it
    AroundTarget,   // the target, whatever its team, and the cells around it
    SelfAndAround,  // like AroundSelf, but always reaches the acting unit itself, even with an action against enemies
    Line,           // the cells that are passed to UnitsInRange
    Shape           // the target's cell, and cells beside or behind it, depending on `type`
  };

  E_TARGETRANGETYPE type{};
  Area area = Area::Nobody;
  bool needs_target_in_range = false;  // a skill starts only while the unit's current target is within attack range
  int radius = 0;                      // of AroundSelf, AroundTarget and SelfAndAround; in cells
  // Finds the target, such as the weakest enemy. Null: the target is the enemy that the unit is already fighting.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& ai, Ref<BattleCharacter> active) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // Returns all units that are reached when `active` acts on `target`.
  List<Ref<BattleCharacter>> UnitsInRange(
      Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const;
};

// Whether a skill or action of the unit `active` may affect the unit `other`. `team` says whom the skill or action
// affects: the team of `active`, its enemies, or only `active`.
bool MayAffect(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other);
