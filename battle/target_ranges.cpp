#include "battle/target_ranges.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"

namespace {

using AI = BattleAIProcess;

template <auto Find, CharacterStat... Stat>
Ref<BattleCharacter> By(const AI& seeker, Ref<BattleCharacter> active) {
  return (seeker.*Find)(active, Stat...);
}

}  // namespace

const TargetRange& TargetRange::Of(E_TARGETRANGETYPE type) {
  using enum Area;
  using enum CharacterStat;
  using enum E_TARGETRANGETYPE;
  static constexpr bool Near = true, Anywhere = false;
  static constexpr TargetRange All[] = {
      {TargetOne, Target, Near},
      {AllFriendlyTeams, Friends, Anywhere},
      {EightSquare, AroundSelf, Near, 1},
      {Laser, Line, Anywhere},
      {RandomTargetOne, Target, Anywhere, 0, By<&AI::FindRandomEnemyCharacter>},
      {TargetAndSide, Shape, Near},
      {Me, Self, Anywhere},
      {NearFriendlyOne, Target, Near, 0, By<&AI::FindNearFriendlyCharacter>},
      {FarFriendlyOne, Target, Near, 0, By<&AI::FindFarFriendlyCharacter>},
      {TargetEightSquare, AroundTarget, Near, 1},
      {DoubleEightSquare, AroundSelf, Near, 2},
      {Cross, Nobody, Near},
      {MaxAttackDamageTargetOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentStatEnemyCharacter, AttackDamage>},
      {MaxCurrentHPTargetOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentHPEnemyCharacter>},
      {MinCurrentHPTargetOne, Target, Anywhere, 0, By<&AI::FindMinCurrentHPEnemyCharacter>},
      {FarTargetOne, Target, Anywhere, 0, By<&AI::FindFarEnemyCharacter>},
      {MaxCurrentHPFriendlyOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentHPFriendlyCharacter>},
      {MinCurrentHPFriendlyOne, Target, Anywhere, 0, By<&AI::FindMinCurrentHPFriendlyCharacter>},
      {MaxCurrentAmorTargetOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentStatEnemyCharacter, Amor>},
      {MinCurrentAmorTargetOne, Target, Anywhere, 0, By<&AI::FindMinCurrentStatEnemyCharacter, Amor>},
      {MaxCurrentSkillAmorTargetOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentStatEnemyCharacter, SkillAmor>},
      {MinCurrentSkillAmorTargetOne, Target, Anywhere, 0, By<&AI::FindMinCurrentStatEnemyCharacter, SkillAmor>},
      {MaxCurrentAttackSpeedTargetOne, Target, Anywhere, 0, By<&AI::FindMaxCurrentStatEnemyCharacter, AttackSpeed>},
      {TargetUpperLeftSquare, Nobody, Near},
      {HadImmuneTargetOne, Target, Anywhere, 0, By<&AI::FindHadImmuneEnemyCharacter>},
      {TargetAndBack, Shape, Near},
      {AllEnemyTeams, Enemies, Anywhere},
      {TargetAndBackX2, Shape, Near},
      {MeEightSquare, SelfAndAround, Near, 1},
  };
  static constexpr TargetRange None{.needs_reach = Near};
  const auto found = std::ranges::find(All, type, &TargetRange::type);
  return found == std::end(All) ? None : *found;
}

bool IsAdmitted(SKillApplyType team, const BattleCharacter& active, const BattleCharacter& other) {
  switch (team) {
    case SKillApplyType::SameTeam: return active.Enemy == other.Enemy;
    case SKillApplyType::EnemyTeam: return active.Enemy != other.Enemy;
    case SKillApplyType::Self: return &active == &other;
    default: return false;
  }
}

List<Ref<BattleCharacter>> TargetRange::Covers(
    Ref<BattleCharacter> active, Ref<BattleCharacter> target, SKillApplyType team, const List<int>& line) const {
  List<Ref<BattleCharacter>> covered;
  const GridManager& grid = GridManager::Instance();
  const auto add = [&](auto fits) {
    for (const Ref<BattleCharacter>& one : Fight::Instance().m_listCharacterInfo)
      if (one && fits(*one)) covered.push_back(one);
  };
  const auto add_side = [&](bool enemies) {
    add([&](const BattleCharacter& one) {
      return one.Live && one.State != CharacterState::COMA && (one.Enemy != active->Enemy) == enemies;
    });
  };
  const auto add_on = [&](const List<int>& spots) {
    add([&](const BattleCharacter& one) {
      return std::ranges::count(spots, one.CurrentGridIndex) && IsAdmitted(team, *active, one) &&
             one.IsEnableApplyBattleAction(true);
    });
  };
  // The unit in the middle, whatever its side, and then those around it.
  const auto add_with_neighbours = [&](const BattleCharacter& middle) {
    add([&](const BattleCharacter& one) { return &one == &middle && one.IsEnableApplyBattleAction(true); });
    add([&](const BattleCharacter& one) {
      return &one != &middle && grid.CheckIncludeRange(middle.CurrentGridIndex, one.CurrentGridIndex, cells) &&
             IsAdmitted(team, *active, one) && one.IsEnableApplyBattleAction(true);
    });
  };
  if (!active) return {};
  switch (area) {
    case Area::Self: covered = {active}; break;
    case Area::Friends: add_side(false); break;
    case Area::Enemies: add_side(true); break;
    case Area::AroundSelf:
      if (active->CurrentGridIndex != -1) add_on(grid.GetSquare(active->CurrentGridIndex, cells));
      break;
    case Area::SelfAndAround: add_with_neighbours(*active); break;
    case Area::Line: add_on(line); break;
    default: break;
  }
  if (!target) return covered;
  switch (area) {
    case Area::Target: covered = {team == SKillApplyType::Self ? active : target}; break;
    case Area::AroundTarget: add_with_neighbours(*target); break;
    case Area::Shape:
      add_on(grid.GetIncludeCellIndexRangeType(active->CurrentGridIndex, target->CurrentGridIndex, type, {}));
      break;
    default: break;
  }
  return covered;
}
