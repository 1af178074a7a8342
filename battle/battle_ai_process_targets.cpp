// The functions of BattleAIProcess that find a unit's targets, and the one that makes enemies attack the unit.
#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "battle/target_ranges.h"
#include "engine/random.h"

namespace {

using Unit = Ref<BattleCharacter>;

enum class Extreme { Least, Greatest };

// Returns the unit with the least or greatest value.
template <class Matches, class Value>
Unit FindExtreme(Extreme extreme, Matches matches, Value value_of) {
  Unit found;
  // If the best unit so far has the value 0, the next unit always replaces it, even if that unit is worse. This must
  // stay so, since the results of fights depend on it.
  float found_value = 0;
  for (const Unit& unit : Fight::Instance().m_listCharacterInfo) {
    if (!unit || !matches(*unit)) continue;
    const float value = value_of(*unit);
    const bool is_better =
        found_value == 0 || (extreme == Extreme::Greatest ? value > found_value : value < found_value);
    if (!is_better) continue;
    found = unit;
    found_value = value;
  }
  return found;
}

bool CanFight(const BattleCharacter& unit) { return unit.Live && unit.State != CharacterState::COMA; }
auto IsEnemyOf(const Unit& seeker) {
  return [seeker](const BattleCharacter& unit) { return unit.Enemy != seeker->Enemy && CanFight(unit); };
}
auto IsFriendOf(const Unit& seeker) {
  return [seeker](const BattleCharacter& unit) {
    return unit.Enemy == seeker->Enemy && unit.CharacterID != seeker->CharacterID && CanFight(unit);
  };
}

auto DistanceFrom(const Unit& seeker) {
  return [position = WorldPosition(seeker->object())](
             const BattleCharacter& unit) { return engine::Distance(position, WorldPosition(unit.object())); };
}
float Health(const BattleCharacter& unit) { return static_cast<float>(unit.HP); }
auto ValueOf(CharacterStat stat) {
  return [stat](const BattleCharacter& unit) {
    switch (stat) {
      // Only the added attack speed is compared, since the basic one is the same for all units.
      case CharacterStat::AttackSpeed: return unit.m_arrExtendStat[static_cast<size_t>(stat)];
      case CharacterStat::AttackDamage:
      case CharacterStat::Amor:
      case CharacterStat::SkillAmor: return unit.GetCharacterStatValue(stat);
      default: return 0.f;
    }
  };
}

Unit FoundOr(const Unit& found, const Unit& fallback) { return found ? found : fallback; }
int IdOf(const Unit& found) { return found ? found->CharacterID : -1; }

}  // namespace

// ---- for skills and actions ----

Ref<BattleCharacter> BattleAIProcess::FindSkillTargetCharacter() const {
  const TargetRange& range = TargetRange::Of(m_BattleSkill.m_eSkillTargetRangeType);
  return FoundOr(range.find ? range.find(*this, m_pkBattleCharacter) : nullptr, m_TargetCharacter);
}

List<Ref<BattleCharacter>> BattleAIProcess::GetActionRangeApplyBattleCharacterList(
    Ref<BattleCharacter> active_character, Ref<BattleCharacter> target_character, E_TARGETRANGETYPE target_range_type,
    SKillApplyType apply_type) const {
  // TargetAndBackX2 is a range for skills, not for actions.
  if (!active_character || !target_character || target_range_type == E_TARGETRANGETYPE::TargetAndBackX2) return {};
  const TargetRange& range = TargetRange::Of(target_range_type);
  if (!range.find)
    return range.UnitsInRange(
        active_character, target_character, apply_type, active_character->GetSkillApplyCellIndexList());
  const Unit found = range.find(*this, active_character);
  return found ? List<Unit>{found} : List<Unit>{};
}

// ---- enemies ----

// Sometimes returns null although there are enemies: the random index counts all living enemies, but the loop skips
// those that can't be attacked, such as hidden ones. This must stay so, since the results of fights depend on it.
Ref<BattleCharacter> BattleAIProcess::FindRandomEnemyCharacter(Ref<BattleCharacter> character) const {
  const Fight& battle = Fight::Instance();
  int index = engine::Random::Range(0, battle.GetLiveEnemyCharacterCount(character));
  for (const Unit& unit : battle.m_listCharacterInfo) {
    if (!unit || unit->Enemy == character->Enemy || !unit->IsEnableApplyBattleAction(/*check_hide=*/true)) continue;
    if (index == 0) return unit;
    --index;
  }
  return nullptr;
}

Ref<BattleCharacter> BattleAIProcess::FindFarEnemyCharacter(Ref<BattleCharacter> character) const {
  return FindExtreme(Extreme::Greatest, IsEnemyOf(character), DistanceFrom(character));
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentStatEnemyCharacter(
    Ref<BattleCharacter> character, CharacterStat stat) const {
  return FindExtreme(Extreme::Greatest, IsEnemyOf(character), ValueOf(stat));
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentStatEnemyCharacter(
    Ref<BattleCharacter> character, CharacterStat stat) const {
  return FindExtreme(Extreme::Least, IsEnemyOf(character), ValueOf(stat));
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const {
  return FindExtreme(Extreme::Greatest, IsEnemyOf(character), Health);
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const {
  return FindExtreme(Extreme::Least, IsEnemyOf(character), Health);
}

Ref<BattleCharacter> BattleAIProcess::FindHadImmuneEnemyCharacter(Ref<BattleCharacter> character) const {
  const Unit target = character->m_pkBattleAIProcess.m_TargetCharacter;
  const auto is_immune_enemy = [is_enemy = IsEnemyOf(character)](const BattleCharacter& unit) {
    return is_enemy(unit) && unit.CheckApplyBuff(E_BUFFTYPE::Immune);
  };
  if (target && is_immune_enemy(*target)) return target;
  for (const Unit& unit : Fight::Instance().m_listCharacterInfo)
    if (unit && is_immune_enemy(*unit)) return unit;
  return target;
}

// Returns the nearest enemy that the unit can reach, or the farthest such enemy if the unit has a FindFarTarget buff.
Ref<BattleCharacter> BattleAIProcess::FindEnableAttackNearEnemyCharacter(Ref<BattleCharacter> character) const {
  const GridManager& grid = GridManager::Instance();
  const bool wants_farthest = character->CheckApplyBuff(E_BUFFTYPE::FindFarTarget);
  const auto distance_to = DistanceFrom(character);
  Unit found;
  for (const Unit& unit : Fight::Instance().m_listCharacterInfo) {
    if (!unit || unit->Enemy == character->Enemy || unit->m_bProcessTeleportBuff || unit->m_bProcessJumpBuff ||
        !unit->IsEnableApplyBattleAction(/*check_hide=*/true))
      continue;
    const bool is_better = !found || (wants_farthest ? distance_to(*unit) > distance_to(*found)
                                                     : distance_to(*unit) < distance_to(*found));
    if (is_better && !grid.GetFindPath(character->CurrentGridIndex, unit->CurrentGridIndex).empty()) found = unit;
  }
  return found;
}

// ---- friends ----

Ref<BattleCharacter> BattleAIProcess::FindNearFriendlyCharacter(Ref<BattleCharacter> character) const {
  return FoundOr(FindExtreme(Extreme::Least, IsFriendOf(character), DistanceFrom(character)), character);
}

Ref<BattleCharacter> BattleAIProcess::FindFarFriendlyCharacter(Ref<BattleCharacter> character) const {
  return FoundOr(FindExtreme(Extreme::Greatest, IsFriendOf(character), DistanceFrom(character)), character);
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const {
  return FoundOr(FindExtreme(Extreme::Greatest, IsFriendOf(character), Health), character);
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const {
  return FoundOr(FindExtreme(Extreme::Least, IsFriendOf(character), Health), character);
}

int BattleAIProcess::FindMaxCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const {
  return IdOf(FindExtreme(Extreme::Greatest, IsFriendOf(character), ValueOf(stat)));
}

int BattleAIProcess::FindMinCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const {
  return IdOf(FindExtreme(Extreme::Least, IsFriendOf(character), ValueOf(stat)));
}

// Returns the unit to which chain lightning jumps from `hit_unit`: a random unit of the same team on a neighbouring
// cell. `already_hit` contains the ids of units that the lightning has hit before, and does not hit again.
Ref<BattleCharacter> BattleAIProcess::FindRandomFriendlyCharacter(
    Ref<BattleCharacter> hit_unit, const List<int>& already_hit) const {
  if (hit_unit->CurrentGridIndex == -1) return nullptr;
  List<Unit> neighbours;
  for (const int cell : GridManager::Instance().GetSquare(hit_unit->CurrentGridIndex, 1)) {
    const Unit unit = Fight::Instance().GetBattleCharacterByCellIndex(cell);
    if (unit && IsFriendOf(hit_unit)(*unit) && !std::ranges::count(already_hit, unit->CharacterID))
      neighbours.push_back(unit);
  }
  return neighbours.empty() ? nullptr : neighbours[engine::Random::Range(0, static_cast<int>(neighbours.size()))];
}

// ---- making enemies attack this unit ----

void BattleAIProcess::SetEnemeyCharacterTargetMe(int range) {
  const GridManager& grid = GridManager::Instance();
  for (const Unit& unit : List<Unit>(Fight::Instance().m_listCharacterInfo)) {
    if (!unit || !IsEnemyOf(m_pkBattleCharacter)(*unit) || unit->State == CharacterState::DRAGMOVE ||
        !grid.CheckIncludeRange(m_pkBattleCharacter->CurrentGridIndex, unit->CurrentGridIndex, range))
      continue;
    BattleAIProcess& ai = unit->m_pkBattleAIProcess;
    if (ai.m_BattleSkill.m_bIsSkillPlay) {
      ai.m_BattleSkill.m_PrevTarget = m_pkBattleCharacter;  // the enemy that `unit` attacks after its skill
    } else if (ai.m_TargetCharacter != m_pkBattleCharacter) {
      ai.m_TargetCharacter = m_pkBattleCharacter;
      unit->SetWait(unit->CurrentGridIndex);
    }
  }
}
