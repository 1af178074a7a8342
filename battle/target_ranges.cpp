#include "battle/target_ranges.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"

namespace {

using AI = BattleAIProcess;

// Wraps `Find`, a member function of BattleAIProcess, in a plain function to which TargetRange::find can point. If a
// `Stat` is given, it is passed to `Find`.
template <auto Find, CharacterStat... Stat>
Ref<BattleCharacter> FindBy(const AI& ai, Ref<BattleCharacter> actor) {
  return (ai.*Find)(actor, Stat...);
}

}  // namespace

const TargetRange& TargetRange::Of(E_TARGETRANGETYPE type) {
  using enum Area;
  using enum CharacterStat;
  using enum E_TARGETRANGETYPE;
  // Values of needs_target_in_range: the target must be in attack range, or can be anywhere.
  static constexpr bool InRange = true, Anywhere = false;
  static constexpr TargetRange All[] = {
      {TargetOne, Target, InRange},
      {AllFriendlyTeams, Friends, Anywhere},
      {EightSquare, AroundSelf, InRange, 1},
      {Laser, Line, Anywhere},
      {RandomTargetOne, Target, Anywhere, 0, FindBy<&AI::FindRandomEnemyCharacter>},
      {TargetAndSide, Shape, InRange},
      {Me, Self, Anywhere},
      {NearFriendlyOne, Target, InRange, 0, FindBy<&AI::FindNearFriendlyCharacter>},
      {FarFriendlyOne, Target, InRange, 0, FindBy<&AI::FindFarFriendlyCharacter>},
      {TargetEightSquare, TargetAndAround, InRange, 1},
      {DoubleEightSquare, AroundSelf, InRange, 2},
      {Cross, Nobody, InRange},  // affects nobody here: only traps use this range, and they don't use this table
      {MaxAttackDamageTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentStatEnemyCharacter, AttackDamage>},
      {MaxCurrentHPTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentHPEnemyCharacter>},
      {MinCurrentHPTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMinCurrentHPEnemyCharacter>},
      {FarTargetOne, Target, Anywhere, 0, FindBy<&AI::FindFarEnemyCharacter>},
      {MaxCurrentHPFriendlyOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentHPFriendlyCharacter>},
      {MinCurrentHPFriendlyOne, Target, Anywhere, 0, FindBy<&AI::FindMinCurrentHPFriendlyCharacter>},
      {MaxCurrentAmorTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentStatEnemyCharacter, Amor>},
      {MinCurrentAmorTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMinCurrentStatEnemyCharacter, Amor>},
      {MaxCurrentSkillAmorTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentStatEnemyCharacter, SkillAmor>},
      {MinCurrentSkillAmorTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMinCurrentStatEnemyCharacter, SkillAmor>},
      {MaxCurrentAttackSpeedTargetOne, Target, Anywhere, 0, FindBy<&AI::FindMaxCurrentStatEnemyCharacter, AttackSpeed>},
      {TargetUpperLeftSquare, Nobody, InRange},  // only for traps, like Cross
      {HadImmuneTargetOne, Target, Anywhere, 0, FindBy<&AI::FindHadImmuneEnemyCharacter>},
      {TargetAndBack, Shape, InRange},
      {AllEnemyTeams, Enemies, Anywhere},
      {TargetAndBackX2, Shape, InRange},
      {MeEightSquare, SelfAndAround, InRange, 1},
  };
  static constexpr TargetRange None{.needs_target_in_range = InRange};
  const auto found = std::ranges::find(All, type, &TargetRange::type);
  return found == std::end(All) ? None : *found;
}

bool MayAffect(SKillApplyType applies_to, const BattleCharacter& actor, const BattleCharacter& other) {
  switch (applies_to) {
    case SKillApplyType::SameTeam: return actor.Enemy == other.Enemy;
    case SKillApplyType::EnemyTeam: return actor.Enemy != other.Enemy;
    case SKillApplyType::Self: return &actor == &other;
    default: return false;
  }
}

List<Ref<BattleCharacter>> TargetRange::UnitsInRange(
    Ref<BattleCharacter> actor, Ref<BattleCharacter> target, SKillApplyType applies_to, const List<int>& line) const {
  List<Ref<BattleCharacter>> reached;
  const GridManager& grid = GridManager::Instance();
  const auto add_if = [&](auto matches) {
    for (const Ref<BattleCharacter>& unit : Fight::Instance().m_listCharacterInfo)
      if (unit && matches(*unit)) reached.push_back(unit);
  };
  const auto add_active_units = [&](bool enemies) {
    add_if([&](const BattleCharacter& unit) {
      return unit.Live && unit.State != CharacterState::COMA && (unit.Enemy != actor->Enemy) == enemies;
    });
  };
  const auto add_in_cells = [&](const List<int>& target_cells) {
    add_if([&](const BattleCharacter& unit) {
      return std::ranges::count(target_cells, unit.CurrentGridIndex) && MayAffect(applies_to, *actor, unit) &&
             unit.IsEnableApplyBattleAction(true);
    });
  };
  // Adds `middle`, whatever its team, and those units around it for which MayAffect returns true.
  const auto add_with_neighbours = [&](const BattleCharacter& middle) {
    add_if([&](const BattleCharacter& unit) { return &unit == &middle && unit.IsEnableApplyBattleAction(true); });
    add_if([&](const BattleCharacter& unit) {
      return &unit != &middle && grid.CheckIncludeRange(middle.CurrentGridIndex, unit.CurrentGridIndex, radius) &&
             MayAffect(applies_to, *actor, unit) && unit.IsEnableApplyBattleAction(true);
    });
  };
  if (!actor) return {};
  switch (area) {
    case Area::Nobody: break;
    case Area::Self: reached = {actor}; break;
    case Area::Friends: add_active_units(false); break;
    case Area::Enemies: add_active_units(true); break;
    case Area::AroundSelf:
      if (actor->CurrentGridIndex != -1) add_in_cells(grid.GetSquare(actor->CurrentGridIndex, radius));
      break;
    case Area::SelfAndAround: add_with_neighbours(*actor); break;
    case Area::Line: add_in_cells(line); break;
    case Area::Target:
      if (target) reached = {applies_to == SKillApplyType::Self ? actor : target};
      break;
    case Area::TargetAndAround:
      if (target) add_with_neighbours(*target);
      break;
    case Area::Shape:
      if (target)
        add_in_cells(grid.GetIncludeCellIndexRangeType(
            actor->CurrentGridIndex, target->CurrentGridIndex, type, /*location_type=*/{}));
      break;
  }
  return reached;
}
