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
    // Each area below is a set of cells. The skill or action reaches those units in the cells for which MayAffect
    // returns true.
    AroundSelf,       // the acting unit's cell and the cells around it
    TargetAndAround,  // the target's cell and the cells around it; reaches the target even if MayAffect returns false
    SelfAndAround,    // like AroundSelf, but reaches the acting unit even if MayAffect returns false
    Line,             // the cells in the parameter `line` of UnitsInRange
    Shape             // the target's cell, and cells beside or behind it, depending on `type`
  };

  E_TARGETRANGETYPE type{};
  Area area = Area::Nobody;
  bool needs_target_in_range = false;  // if true, a skill can only start when the target is within attack range
  int radius = 0;                      // of AroundSelf, TargetAndAround and SelfAndAround; in cells
  // Finds the target, such as the weakest enemy. Null: the target is the enemy that the unit is already fighting.
  Ref<BattleCharacter> (*find)(const BattleAIProcess& ai, Ref<BattleCharacter> actor) = nullptr;

  static const TargetRange& Of(E_TARGETRANGETYPE type);
  // Returns all units that are reached when `actor` acts on `target`. MayAffect explains `applies_to`. `line` contains
  // the cells of Area::Line, and is not used for other areas.
  List<Ref<BattleCharacter>> UnitsInRange(
      Ref<BattleCharacter> actor, Ref<BattleCharacter> target, SKillApplyType applies_to, const List<int>& line) const;
};

// Whether a skill or action of the unit `actor` may affect the unit `other`. `applies_to` says whom the skill or action
// affects: the team of `actor`, its enemies, or only `actor`.
bool MayAffect(SKillApplyType applies_to, const BattleCharacter& actor, const BattleCharacter& other);
