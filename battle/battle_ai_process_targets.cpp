// How a unit finds its targets.
#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "battle/target_ranges.h"
#include "engine/random.h"

namespace {

using Unit = Ref<BattleCharacter>;

enum class Wanted { Least, Greatest };

// The unit with the least or greatest value; of equal ones the first. A unit with the value 0 is replaced by the next.
template <class Fits, class Value>
Unit Best(Wanted wanted, Fits fits, Value value) {
  Unit best;
  float best_value = 0;
  for (const Unit& one : Fight::Instance().m_listCharacterInfo) {
    if (!one || !fits(*one)) continue;
    const float its = value(*one);
    if (best_value != 0 && !(wanted == Wanted::Greatest ? its > best_value : its < best_value)) continue;
    best = one;
    best_value = its;
  }
  return best;
}

bool Stands(const BattleCharacter& one) { return one.Live && one.State != CharacterState::COMA; }
auto EnemiesOf(const Unit& seeker) {
  return [seeker](const BattleCharacter& one) { return one.Enemy != seeker->Enemy && Stands(one); };
}
auto FriendsOf(const Unit& seeker) {
  return [seeker](const BattleCharacter& one) {
    return one.Enemy == seeker->Enemy && one.CharacterID != seeker->CharacterID && Stands(one);
  };
}

auto DistanceFrom(const Unit& seeker) {
  return [place = WorldPosition(seeker->object())](
             const BattleCharacter& one) { return engine::Distance(place, WorldPosition(one.object())); };
}
float Health(const BattleCharacter& one) { return static_cast<float>(one.HP); }
auto Value(CharacterStat stat) {
  return [stat](const BattleCharacter& one) {
    switch (stat) {
      case CharacterStat::AttackSpeed: return one.m_arrExtendStat[static_cast<size_t>(stat)];
      case CharacterStat::AttackDamage:
      case CharacterStat::Amor:
      case CharacterStat::SkillAmor: return one.GetCharacterStatValue(stat);
      default: return 0.f;
    }
  };
}

Unit Or(const Unit& found, const Unit& other) { return found ? found : other; }
int IdOf(const Unit& found) { return found ? found->CharacterID : -1; }

}  // namespace

// ---- for skills and actions ----

Ref<BattleCharacter> BattleAIProcess::FindSkillTargetCharacter() const {
  const TargetRange& range = TargetRange::Of(m_BattleSkill.m_eSkillTargetRangeType);
  return Or(range.find ? range.find(*this, m_pkBattleCharacter) : nullptr, m_TargetCharacter);
}

List<Ref<BattleCharacter>> BattleAIProcess::GetActionRangeApplyBattleCharacterList(Ref<BattleCharacter> activeCharacter,
    Ref<BattleCharacter> iTargetCharacter, E_TARGETRANGETYPE eTargetRangeType, SKillApplyType eApplyType) const {
  if (!activeCharacter || !iTargetCharacter || eTargetRangeType == E_TARGETRANGETYPE::TargetAndBackX2) return {};
  const TargetRange& range = TargetRange::Of(eTargetRangeType);
  if (!range.find)
    return range.Covers(activeCharacter, iTargetCharacter, eApplyType, activeCharacter->GetSkillApplyCellIndexList());
  const Unit found = range.find(*this, activeCharacter);
  return found ? List<Unit>{found} : List<Unit>{};
}

// ---- enemies ----

// May return empty: the draw also counts living enemies that can't be chosen.
Ref<BattleCharacter> BattleAIProcess::FindRandomEnemyCharacter(Ref<BattleCharacter> character) const {
  const Fight& battle = Fight::Instance();
  int drawn = engine::Random::Range(0, battle.GetLiveEnemyCharacterCount(character));
  for (const Unit& one : battle.m_listCharacterInfo)
    if (one && one->Enemy != character->Enemy && one->IsEnableApplyBattleAction(true) && drawn-- == 0) return one;
  return nullptr;
}

Ref<BattleCharacter> BattleAIProcess::FindFarEnemyCharacter(Ref<BattleCharacter> character) const {
  return Best(Wanted::Greatest, EnemiesOf(character), DistanceFrom(character));
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentStatEnemyCharacter(
    Ref<BattleCharacter> character, CharacterStat stat) const {
  return Best(Wanted::Greatest, EnemiesOf(character), Value(stat));
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentStatEnemyCharacter(
    Ref<BattleCharacter> character, CharacterStat stat) const {
  return Best(Wanted::Least, EnemiesOf(character), Value(stat));
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const {
  return Best(Wanted::Greatest, EnemiesOf(character), Health);
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentHPEnemyCharacter(Ref<BattleCharacter> character) const {
  return Best(Wanted::Least, EnemiesOf(character), Health);
}

Ref<BattleCharacter> BattleAIProcess::FindHadImmuneEnemyCharacter(Ref<BattleCharacter> character) const {
  const Unit target = character->m_pkBattleAIProcess.m_TargetCharacter;
  const auto immune = [enemy = EnemiesOf(character)](
                          const BattleCharacter& one) { return enemy(one) && one.CheckApplyBuff(E_BUFFTYPE::Immune); };
  if (target && immune(*target)) return target;
  return Or(Best(Wanted::Greatest, immune, [](const BattleCharacter&) { return 1.f; }), target);
}

// Of the enemies to which a path leads, the nearest, or the farthest for a unit with a FindFarTarget buff.
Ref<BattleCharacter> BattleAIProcess::FindEnableAttackNearEnemyCharacter(Ref<BattleCharacter> character) const {
  const GridManager& grid = GridManager::Instance();
  const bool far = character->CheckApplyBuff(E_BUFFTYPE::FindFarTarget);
  const auto distance = DistanceFrom(character);
  Unit best;
  for (const Unit& one : Fight::Instance().m_listCharacterInfo) {
    if (!one || one->Enemy == character->Enemy || one->m_bProcessTeleportBuff || one->m_bProcessJumpBuff ||
        !one->IsEnableApplyBattleAction(true))
      continue;
    const bool better = !best || (far ? distance(*one) > distance(*best) : distance(*one) < distance(*best));
    if (better && !grid.GetFindPath(character->CurrentGridIndex, one->CurrentGridIndex).empty()) best = one;
  }
  return best;
}

// ---- friends ----

Ref<BattleCharacter> BattleAIProcess::FindNearFriendlyCharacter(Ref<BattleCharacter> character) const {
  return Or(Best(Wanted::Least, FriendsOf(character), DistanceFrom(character)), character);
}

Ref<BattleCharacter> BattleAIProcess::FindFarFriendlyCharacter(Ref<BattleCharacter> character) const {
  return Or(Best(Wanted::Greatest, FriendsOf(character), DistanceFrom(character)), character);
}

Ref<BattleCharacter> BattleAIProcess::FindMaxCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const {
  return Or(Best(Wanted::Greatest, FriendsOf(character), Health), character);
}

Ref<BattleCharacter> BattleAIProcess::FindMinCurrentHPFriendlyCharacter(Ref<BattleCharacter> character) const {
  return Or(Best(Wanted::Least, FriendsOf(character), Health), character);
}

int BattleAIProcess::FindMaxCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const {
  return IdOf(Best(Wanted::Greatest, FriendsOf(character), Value(stat)));
}

int BattleAIProcess::FindMinCurrentStatFriendlyCharacter(Ref<BattleCharacter> character, CharacterStat stat) const {
  return IdOf(Best(Wanted::Least, FriendsOf(character), Value(stat)));
}

// The next target of chain lightning: a random ally next to the victim, except for those that it has hit already.
Ref<BattleCharacter> BattleAIProcess::FindRandomFriendlyCharacter(
    Ref<BattleCharacter> victim, const List<int>& excluded) const {
  if (victim->CurrentGridIndex == -1) return nullptr;
  List<Unit> found;
  for (const int cell : GridManager::Instance().GetSquare(victim->CurrentGridIndex, 1)) {
    const Unit one = Fight::Instance().GetBattleCharacterByCellIndex(cell);
    if (one && FriendsOf(victim)(*one) && !std::ranges::count(excluded, one->CharacterID)) found.push_back(one);
  }
  return found.empty() ? nullptr : found[engine::Random::Range(0, static_cast<int>(found.size()))];
}

// ---- making enemies attack this unit ----

void BattleAIProcess::SetEnemeyCharacterTargetMe(int Range) {
  const GridManager& grid = GridManager::Instance();
  for (const Unit& one : List<Unit>(Fight::Instance().m_listCharacterInfo)) {
    if (!one || !EnemiesOf(m_pkBattleCharacter)(*one) || one->State == CharacterState::DRAGMOVE ||
        !grid.CheckIncludeRange(m_pkBattleCharacter->CurrentGridIndex, one->CurrentGridIndex, Range))
      continue;
    BattleAIProcess& its = one->m_pkBattleAIProcess;
    if (its.m_BattleSkill.m_bIsSkillPlay) {
      its.m_BattleSkill.m_PrevTarget = m_pkBattleCharacter;
    } else if (its.m_TargetCharacter != m_pkBattleCharacter) {
      its.m_TargetCharacter = m_pkBattleCharacter;
      one->SetWait(one->CurrentGridIndex);
    }
  }
}
