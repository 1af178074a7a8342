// A unit's stats, and its current health and skill points.
#include "battle/battle_character.h"
#include "battle/fight.h"

void BattleCharacter::InitializeInfo() {
  m_arrOriginStat.fill(0);
  m_arrExtendStat.fill(0);
  m_iDeadSoulPoint = 0;
}

float BattleCharacter::GetCharacterStatValue(CharacterStat stat) const {
  const float value = m_arrOriginStat[static_cast<size_t>(stat)] + m_arrExtendStat[static_cast<size_t>(stat)];
  if (stat == CharacterStat::MaxHP && m_fApplyHPDecreaseValue > 0) return value * m_fApplyHPDecreaseValue;
  const bool is_armour = stat == CharacterStat::Amor || stat == CharacterStat::SkillAmor;
  if (is_armour && value > 0 && CheckApplyBuff(E_BUFFTYPE::Weaken))
    return value - value * GetApplyBuffInfo(E_BUFFTYPE::Weaken)->m_fApplyValue;
  return value;
}

void BattleCharacter::RefreshCharacterStatBuff(
    CharacterStat stat, float previous_value, float new_value, int value_type) {
  constexpr int Fraction = 2;
  const float factor = value_type == Fraction ? m_arrOriginStat[static_cast<size_t>(stat)] : 1;
  float& extended = m_arrExtendStat[static_cast<size_t>(stat)];
  extended = std::max(extended - previous_value * factor, 0.f) + new_value * factor;
}

void BattleCharacter::UpdateAttackSpeed() {
  BattleAIProcess& ai = m_pkBattleAIProcess;
  constexpr auto Speed = static_cast<size_t>(CharacterStat::AttackSpeed);
  const float factor = std::clamp(m_arrExtendStat[Speed], -0.7f, 2.f) + m_arrOriginStat[Speed];
  if (!Fight::UsesPveRules()) {
    SetAttackAnimationSpeed(std::min(factor, 3.f));
    return;
  }
  if (ai.m_fDefaultAttackTotalTime == 0 || ai.m_fDefaultAttackActiveTime == 0) return;
  const auto scaled = [factor](float time) { return std::floor(time / factor * 100) / 100; };
  const float previous_time = std::exchange(ai.m_fAttackTotalTime, scaled(ai.m_fDefaultAttackTotalTime));
  ai.m_fAttackActiveTime = scaled(ai.m_fDefaultAttackActiveTime);
  // Scales the time that has passed in the current attack, so that the completed fraction of the attack stays the same.
  if (previous_time > 0) ai.m_fCurrentAttackTime *= ai.m_fAttackTotalTime / previous_time;
  SetAttackAnimationSpeed(factor);
}

int BattleCharacter::CountOppositeGenderInTeam() const {
  const Fight& battle = Fight::Instance();
  const bool is_man = Gender == 1;
  if (TeamType == BattleTeamType::Red)
    return is_man ? battle.RedTeamWomanCharacterCount : battle.RedTeamManCharacterCount;
  return is_man ? battle.BlueTeamWomanCharacterCount : battle.BlueTeamManCharacterCount;
}

int BattleCharacter::GetAddSkillEffectValue(int skill_damage, int hit_count) const {
  int added = 0;
  if (CheckApplyBuff(E_BUFFTYPE::SkillDamageUp)) {
    const float value = GetApplyBuffValue(E_BUFFTYPE::SkillDamageUp, static_cast<float>(skill_damage));
    added += static_cast<int>(hit_count > 0 ? value / static_cast<float>(hit_count) : value);
  }
  if (CheckApplyBuff(E_BUFFTYPE::SkillDamageUpByMinusHP)) added += MaxHP - HP;
  const float per_unit = GetApplyBuffValue(E_BUFFTYPE::OppositeGenderSkillDamageUp, 0);
  if (per_unit > 0) added += CountOppositeGenderInTeam() * static_cast<int>(per_unit);
  return added;
}

void BattleCharacter::RefreshCharacterHP(int hp, int max_hp, int shield_hp, bool update_tick_marks) {
  if (max_hp < 0) return;
  const bool max_changed = MaxHP != max_hp;
  MaxHP = max_hp;
  HP = std::clamp(hp, 0, max_hp);
  ShieldHP = std::max(shield_hp, 0);
  ShowHP(update_tick_marks || max_changed);
}

void BattleCharacter::RefreshCharacterSP(int sp, int max_sp) {
  if (sp < 0 || max_sp < 0) return;
  SP = std::min(sp, max_sp);
  MaxSP = max_sp;
  ShowSP();
}
