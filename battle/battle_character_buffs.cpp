// The buffs of a unit: adding and merging them, their effects, and their removal.
#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;

using enum E_BUFFTYPE;

static constexpr int Amount = 1;  // the ValueType of buffs whose value is an amount and not a fraction

ApplyBuffInfo::ApplyBuffInfo(const TBL::BUFFDATA& row)
    : m_iBuffID(row.ID),
      m_eBuffType(row.BuffType),
      m_fDurationTime(row.DurationTime),
      m_eBuffActionType(row.ActionType),
      m_fDotActionTime(row.DotActionTime),
      m_fApplyValue(row.ApplyValue),
      m_iValueType(row.ValueType),
      m_eReiterationType(row.ReiterationType),
      m_iMaxReiterationCount(row.ReiterationLimitCount),
      m_ApplyActionList(row.ApplyActionList),
      m_ExpiredActionList(row.ExpiredActionList),
      m_TargetBuffList(row.TargetBuffList) {}

template <class T>
static void Append(List<T>& list, const List<T>& more) {
  list.insert(list.end(), more.begin(), more.end());
}

// ---- finding buffs ----

bool BattleCharacter::CheckApplyBuff(E_BUFFTYPE buff_type) const {
  return std::ranges::any_of(m_ApplyBuffList,
      [buff_type](const Shared<ApplyBuffInfo>& buff) { return buff->m_eBuffType == buff_type && !buff->m_bExpired; });
}
bool BattleCharacter::CheckOneApplyBuff(E_BUFFTYPE buff_type) const {
  return std::ranges::count(m_OneApplyBuffList, buff_type);
}
Shared<ApplyBuffInfo> BattleCharacter::GetApplyBuffInfo(E_BUFFTYPE buff_type) const {
  return First(m_ApplyBuffList, &ApplyBuffInfo::m_eBuffType, buff_type);
}
Shared<ApplyBuffInfo> BattleCharacter::GetApplyBuffInfo(
    E_BUFFTYPE buff_type, E_REITERATIONTYPE reiteration_type) const {
  return First(m_ApplyBuffList, [&](const ApplyBuffInfo& buff) {
    return buff.m_eBuffType == buff_type && buff.m_eReiterationType == reiteration_type;
  });
}
Shared<ApplyBuffInfo> BattleCharacter::GetApplyBuffInfo(int buff_id) const {
  return First(m_ApplyBuffList, &ApplyBuffInfo::m_iBuffID, buff_id);
}
Shared<ApplyBuffInfo> BattleCharacter::GetSameApplyBuffInfo(
    E_BUFFTYPE buff_type, BuffActionType buff_action_type, int value_type) const {
  return First(m_ApplyBuffList, [&](const ApplyBuffInfo& buff) {
    return buff.m_eBuffType == buff_type && buff.m_eBuffActionType == buff_action_type &&
           buff.m_iValueType == value_type;
  });
}

List<int> BattleCharacter::GetAllApplyBuffInfo(E_BUFFTYPE buff_type) const {
  List<int> ids;
  for (const auto& buff : m_ApplyBuffList)
    if (buff->m_eBuffType == buff_type && !std::ranges::count(ids, buff->m_iBuffID)) ids.push_back(buff->m_iBuffID);
  return ids;
}

int BattleCharacter::GetApplyBuffID(E_BUFFTYPE buff_type) const {
  const auto buff = GetApplyBuffInfo(buff_type);
  return buff ? buff->m_iBuffID : 0;
}

int BattleCharacter::GetSameTypeApplyBuffCount(E_BUFFTYPE buff_type) const {
  if (buff_type == OnlyExpiredAction) return 0;
  return static_cast<int>(std::ranges::count_if(
      m_ApplyBuffList, [&](const Shared<ApplyBuffInfo>& buff) { return buff->m_eBuffType == buff_type; }));
}

float BattleCharacter::GetApplyBuffValue(E_BUFFTYPE buff_type, float original_value) const {
  float sum = 0;
  for (const auto& buff : m_ApplyBuffList)
    if (buff->m_eBuffType == buff_type && !buff->m_bExpired)
      sum += buff->m_fApplyValue * (buff->m_iValueType == Amount ? 1 : std::max(original_value, 0.f));
  return sum;
}

// ---- giving and removing buffs, with their visual effects ----

void BattleCharacter::TakeBuff(int buff_id, float buff_value, bool take) {
  const auto row = TBL::BUFFDATA_TABLE::FindById(buff_id);
  if (!Live || !row) return;
  if (!take) {
    DeleteApplyBuff(buff_id);
    // Buffs with the same id share one visual effect, which ends when the last of them is removed.
    if (!GetApplyBuffInfo(buff_id)) ReturnBuffEffect(buff_id);
    if (row->BuffType == Stun) onStun = CheckApplyBuff(Stun);
    return;
  }
  if (State == CharacterState::COMA && row->BuffType != EmptyEffect) return;
  if (IsStateAbnormalityBuff(buff_id) && (CheckApplyBuff(Immune) || CheckApplyBuff(Invincible))) return;
  const bool interrupts_skill = row->BuffType == Stun || row->BuffType == Silence;
  if (Fight::UsesPveRules() && interrupts_skill) {
    SkillInfo& skill = m_pkBattleAIProcess.m_BattleSkill;
    if (skill.IsPlay()) {
      if (IsCurrentDash()) return;
      skill.Stop();
    }
    if (CharacterPushEndInfo.IsCurrentPushEnd) return;
  }
  Report<S2C_Battle_Zone_Character_TakeBuff>(CharacterID, true, buff_id, buff_value);
  if (row->BuffType == AttackDamageUp) {
    const float attack = m_arrOriginStat[static_cast<size_t>(CharacterStat::AttackDamage)];
    ShowAttackBuff(static_cast<int>(buff_value * (row->ValueType == Amount ? 1 : attack)));
  }
  if (row->BuffType == Stun) {
    onStun = true;
    ChangeCharacterState(CharacterState::IDLE);
  }
  ShowBuffEffect(row);
  AddApplyBuff(buff_id);
}

// ---- merging ----

void BattleCharacter::AddApplyBuff(int buff_id) {
  const auto row = TBL::BUFFDATA_TABLE::FindById(buff_id);
  if (!Live || State == CharacterState::COMA || !row) return;
  const E_REITERATIONTYPE rule = row->ReiterationType;
  if (rule == E_REITERATIONTYPE::OneApply && CheckOneApplyBuff(row->BuffType)) return;
  if (rule != E_REITERATIONTYPE::None)
    if (const auto existing = GetApplyBuffInfo(row->BuffType, rule)) {
      MergeBuff(*existing, *row);
      return;
    }
  if (rule == E_REITERATIONTYPE::OneApply) m_OneApplyBuffList.push_back(row->BuffType);
  const auto buff = std::make_shared<ApplyBuffInfo>(*row);
  m_ApplyBuffList.push_back(buff);
  UpdateApplyBuffInfo(*buff, /*previous_value=*/0, /*add=*/true);
}

// Changes an existing buff instead of adding a second one of the same type. The reiteration type of the existing buff
// decides whether its value, its duration or its lists change.
void BattleCharacter::MergeBuff(ApplyBuffInfo& existing, const TBL::BUFFDATA& added) {
  const float previous_value = existing.m_fApplyValue;
  switch (existing.m_eReiterationType) {
    case E_REITERATIONTYPE::Exchange:
      existing.m_fCurrentTime = 0;
      existing.m_fApplyValue = std::max(existing.m_fApplyValue, added.ApplyValue);
      existing.m_fDurationTime = std::max(existing.m_fDurationTime, added.DurationTime);
      break;
    case E_REITERATIONTYPE::CountReiteration:
      if (existing.m_iReiterationCount >= existing.m_iMaxReiterationCount) break;
      ++existing.m_iReiterationCount;
      existing.m_fApplyValue += added.ApplyValue;
      break;
    case E_REITERATIONTYPE::TimeReiteration: existing.m_fDurationTime += added.DurationTime; break;
    case E_REITERATIONTYPE::OnlyAddAction: Append(existing.m_ApplyActionList, added.ApplyActionList); break;
    case E_REITERATIONTYPE::OnlyAddTargetBuff: Append(existing.m_TargetBuffList, added.TargetBuffList); break;
    default: break;
  }
  // TakeBuff has already shown the visual effect of `added`, but the effect of `existing` is enough for both buffs.
  if (existing.m_iBuffID != added.ID) ReturnBuffEffect(added.ID);
  if (existing.m_fApplyValue != previous_value) UpdateApplyBuffInfo(existing, previous_value, /*add=*/true);
}

// ---- effects on the unit ----

static std::optional<CharacterStat> StatOf(E_BUFFTYPE type) {
  switch (type) {
    case AttackDamageUp: return CharacterStat::AttackDamage;
    case HpUp: return CharacterStat::MaxHP;
    case SpUp: return CharacterStat::IncreaseSP;
    case AttackSpeedUp: return CharacterStat::AttackSpeed;
    case CriticalStrikeChanceUp: return CharacterStat::CriticalStrikeChance;
    case CriticalDamageUp: return CharacterStat::CriticalDamage;
    case AmorUp: return CharacterStat::Amor;
    case SkillAmorUp: return CharacterStat::SkillAmor;
    case RoundStartSetSP: return CharacterStat::StartSP;
    default: return {};
  }
}

void BattleCharacter::UpdateApplyBuffInfo(const ApplyBuffInfo& buff, float previous_value, bool add) {
  const float old_value = add ? previous_value : buff.m_fApplyValue;
  const float new_value = add ? buff.m_fApplyValue : 0;
  if (const auto stat = StatOf(buff.m_eBuffType)) {
    RefreshCharacterStatBuff(*stat, old_value, new_value, buff.m_iValueType);
    if (stat == CharacterStat::AttackSpeed) UpdateAttackSpeed();
    return;
  }
  const auto truncated = [](float value) { return static_cast<float>(static_cast<int>(value)); };
  const auto opposite_count = [this] { return static_cast<float>(CountOppositeGenderInTeam()); };
  const auto shield_with_mastery = [&](float shield) {
    return static_cast<int>(
        Fight::Instance().GetMasterySkillAppliedValue(this, E_MASTERYTYPE::ShieldValue_UP, truncated(shield)));
  };
  switch (buff.m_eBuffType) {
    case HPDecrease: m_fApplyHPDecreaseValue += new_value - old_value; break;
    case Shield: ChangeShield(shield_with_mastery(new_value) - shield_with_mastery(old_value)); break;
    case OppositeGenderAttackSpeedUp:
      if (const float count = opposite_count(); count >= 1) {
        RefreshCharacterStatBuff(CharacterStat::AttackSpeed, old_value * count, new_value * count, Amount);
        UpdateAttackSpeed();
      }
      break;
    case OppositeGenderHpUp:
      if (const float count = opposite_count(); count >= 1)
        RefreshCharacterStatBuff(
            CharacterStat::MaxHP, truncated(old_value) * count, truncated(new_value) * count, Amount);
      break;
    default: break;
  }
}

void BattleCharacter::ChangeShield(int change) {
  RefreshCharacterHP(HP, MaxHP, ShieldHP + change, /*update_tick_marks=*/false);
  Report<S2C_Battle_Zone_Character_Shield>(CharacterID, ShieldHP);
}

// ---- duration and repeated effects ----

// The effect of a buff may remove other buffs: for example, damage can use up a Shield buff. So the loop runs over a
// copy of the list, and skips removed buffs.
void BattleCharacter::ProcessApplyBuff(float delta_time) {
  List<int> expired;
  for (const Shared<ApplyBuffInfo>& buff : List<Shared<ApplyBuffInfo>>(m_ApplyBuffList)) {
    if (buff->m_bExpired || buff->m_fDurationTime <= 0 || !std::ranges::count(m_ApplyBuffList, buff)) continue;
    buff->m_fCurrentTime += delta_time;
    buff->m_bExpired = buff->m_fDurationTime <= buff->m_fCurrentTime;
    if (buff->m_bExpired)
      expired.push_back(buff->m_iBuffID);
    else if (buff->m_eBuffActionType == BuffActionType::Dot)
      ProcessApplyBuffDotAction(*buff, delta_time);
  }
  for (const int id : expired) RemoveBuff(id);
}

void BattleCharacter::ProcessApplyBuffDotAction(ApplyBuffInfo& buff, float delta_time) {
  if (buff.m_eBuffActionType != BuffActionType::Dot || buff.m_fDotActionTime <= 0) return;
  buff.m_fDotPlayTime += delta_time;
  const int repetitions = static_cast<int>(buff.m_fDotPlayTime / buff.m_fDotActionTime);
  buff.m_fDotPlayTime -= static_cast<float>(repetitions) * buff.m_fDotActionTime;
  if (buff.m_fApplyValue <= 0) return;
  for (int i = 0; i < repetitions; ++i) RepeatEffect(buff.m_eBuffType, buff.m_fApplyValue);
}

void BattleCharacter::RepeatEffect(E_BUFFTYPE type, float value) {
  const auto deal_skill_damage = [](BattleCharacter& victim, float damage, CharacterDamageType damage_type) {
    if (std::isfinite(damage) && damage > 0)
      victim.SetTakeSkillDamage(static_cast<int>(damage), nullptr, /*skill_id=*/0, /*lag=*/0, damage_type,
          /*is_cell_skill=*/false, UnchangedSP);
  };
  const float max_hp = GetCharacterStatValue(CharacterStat::MaxHP);
  const int max_sp = static_cast<int>(GetCharacterStatValue(CharacterStat::MaxSP)), amount = static_cast<int>(value);
  switch (type) {
    case Burn:
      SetTakeDamage(
          amount, nullptr, /*is_critical=*/false, CharacterDamageType::None, UnchangedSP, /*is_buff_damage=*/true);
      break;
    case Heal: SetTakeHP(CharacterHealType::Buff, amount, this, /*skill_or_buff_id=*/0, /*lag=*/0); break;
    case RecoverySP:
      if (max_sp > 0) SetSP(std::min(max_sp, SP + amount));
      break;
    case DamagePerMaxHP: deal_skill_damage(*this, max_hp * value, CharacterDamageType::None); break;
    case DamagePerCurHP:  // the damage is `value`, multiplied by the fraction of health that is left
      deal_skill_damage(*this, value * static_cast<float>(HP) / max_hp, CharacterDamageType::None);
      break;
    case AttackEnemyAroundX1:
      for (const auto& unit : List<Ref<BattleCharacter>>(Fight::Instance().m_listCharacterInfo))
        if (unit->Enemy != Enemy && unit->IsEnableApplyBattleAction(/*check_hide=*/false) &&
            GridManager::Instance().CheckIncludeRange(CurrentGridIndex, unit->CurrentGridIndex, 1))
          deal_skill_damage(*unit, value, CharacterDamageType::ButterflyAttack);
      break;
    default: break;
  }
}

// ---- removal ----

// A unit can have several buffs with the same id. Removes one of them: an expired one or, if none has expired, the
// newest.
void BattleCharacter::DeleteApplyBuff(int buff_id) {
  auto& all = m_ApplyBuffList;
  const auto has_id = [buff_id](const Shared<ApplyBuffInfo>& buff) { return buff->m_iBuffID == buff_id; };
  auto found = std::ranges::find_if(all, [&](const auto& buff) { return has_id(buff) && buff->m_bExpired; });
  if (found == all.end()) {
    const auto last = std::find_if(all.rbegin(), all.rend(), has_id);
    if (last == all.rend()) return;
    found = std::prev(last.base());
  }
  const Shared<ApplyBuffInfo> buff = *found;
  Report<S2C_Battle_Zone_Character_TakeBuff>(CharacterID, false, buff_id, 0.f);
  all.erase(found);
  UpdateApplyBuffInfo(*buff, buff->m_fApplyValue, /*add=*/false);
  List<int> processed;
  for (const int action : buff->m_ExpiredActionList) {
    if (std::ranges::count(processed, action)) continue;
    processed.push_back(action);
    ProcessBattleAction(action);
  }
}

void BattleCharacter::DeleteApplyBuff(E_BUFFTYPE buff_type) {
  List<int> ids;
  for (const auto& buff : m_ApplyBuffList | std::views::reverse)
    if (buff->m_eBuffType == buff_type && !std::ranges::count(ids, buff->m_iBuffID)) ids.push_back(buff->m_iBuffID);
  for (const int id : ids) RemoveBuff(id);
}
