// A unit's stats, and its current health and skill points.
#include "battle/battle_character.h"
#include "battle/fight.h"

void BattleCharacter::InitializeInfo() {
  m_arrOriginStat.fill(0);
  m_arrExtendStat.fill(0);
  m_iDeadSoulPoint = 0;
}

float BattleCharacter::GetCharacterStatValue(CharacterStat eStat) const {
  const float value = m_arrOriginStat[static_cast<size_t>(eStat)] + m_arrExtendStat[static_cast<size_t>(eStat)];
  if (eStat == CharacterStat::MaxHP && m_fApplyHPDecreaseValue > 0) return value * m_fApplyHPDecreaseValue;
  const bool is_armour = eStat == CharacterStat::Amor || eStat == CharacterStat::SkillAmor;
  if (is_armour && value > 0 && CheckApplyBuff(E_BUFFTYPE::Weaken))
    return value - value * GetApplyBuffInfo(E_BUFFTYPE::Weaken)->m_fApplyValue;
  return value;
}

void BattleCharacter::RefreshCharacterStatBuff(CharacterStat eStat, float fPrevValue, float fNewValue, int iValueType) {
  constexpr int Fraction = 2;
  const float factor = iValueType == Fraction ? m_arrOriginStat[static_cast<size_t>(eStat)] : 1;
  float& extended = m_arrExtendStat[static_cast<size_t>(eStat)];
  extended = std::max(extended - fPrevValue * factor, 0.f) + fNewValue * factor;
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

int BattleCharacter::GetAddSkillEffectValue(int iSkillDamage, int iHitCount) const {
  int added = 0;
  if (CheckApplyBuff(E_BUFFTYPE::SkillDamageUp)) {
    const float value = GetApplyBuffValue(E_BUFFTYPE::SkillDamageUp, static_cast<float>(iSkillDamage));
    added += static_cast<int>(iHitCount > 0 ? value / static_cast<float>(iHitCount) : value);
  }
  if (CheckApplyBuff(E_BUFFTYPE::SkillDamageUpByMinusHP)) added += MaxHP - HP;
  const float per_unit = GetApplyBuffValue(E_BUFFTYPE::OppositeGenderSkillDamageUp, 0);
  if (per_unit > 0) added += CountOppositeGenderInTeam() * static_cast<int>(per_unit);
  return added;
}

void BattleCharacter::RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool update_tick_marks) {
  if (iMaxHP < 0) return;
  const bool max_changed = MaxHP != iMaxHP;
  MaxHP = iMaxHP;
  HP = std::clamp(iHP, 0, iMaxHP);
  ShieldHP = std::max(iShieldHP, 0);
  ShowHP(update_tick_marks || max_changed);
}

void BattleCharacter::RefreshCharacterSP(int iSP, int iMaxSP) {
  if (iSP < 0 || iMaxSP < 0) return;
  SP = std::min(iSP, iMaxSP);
  MaxSP = iMaxSP;
  ShowSP();
}
