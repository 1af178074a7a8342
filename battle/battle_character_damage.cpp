// Health and skill points.
#include "battle/battle_character.h"
#include "battle/fight_record.h"

using namespace NetworkVeltrane;

void BattleCharacter::RefreshCharacterHP(int iHP, int iMaxHP, int iShieldHP, bool /*ForceChangeRule*/) {
  if (iMaxHP < 0) return;
  HP = std::clamp(iHP, 0, iMaxHP), MaxHP = iMaxHP, ShieldHP = std::max(iShieldHP, 0);
}

int BattleCharacter::ProcessDamage(int iDamage, bool bSkillDamage) const {
  const float armour = GetCharacterStatValue(bSkillDamage ? CharacterStat::SkillAmor : CharacterStat::Amor);
  const auto damage = static_cast<float>(iDamage);
  const float left = damage - armour / (armour + 100) * damage;
  return std::isfinite(left) && left > 0 ? static_cast<int>(left + 0.5f) : iDamage;
}

void BattleCharacter::SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
    CharacterDamageType damageType, int sp, bool /*bIsBuffDamage*/) {
  if (!IsEnableApplyBattleAction(false)) return;
  BattleManager& battle = BattleManager::Instance();
  if (sp >= 0) SetSP(sp);
  const int damage = battle.IsMaze() ? ProcessDamage(iDamage, false) : iDamage;
  Tell<S2C_Battle_Zone_Character_Damage>(
      CharacterID, damage, AttackerCharacter ? AttackerCharacter->CharacterID : 0, bCritical, damageType, -1);
  const int through = std::max(damage - ShieldHP, 0);
  RefreshCharacterHP(HP - through, MaxHP, ShieldHP - damage, false);
  if (!battle.IsJudge()) return;
  if (HP < 1) return battle.CharacterDie(CharacterID, CurrentGridIndex, false, 0, 0);
  const float lost = static_cast<float>(damage) / static_cast<float>(MaxHP);
  if (MaxSP > 0) SetSP(GetIncreaseAfterSP(static_cast<int>(lost * 50 + 0.5f)));
}

void BattleCharacter::SetSP(int iSP) {
  if (!IsEnableApplyBattleAction(false) || (iSP > 0 && MaxSP <= 0)) return;
  if (iSP != SP) Tell<S2C_Battle_Zone_Character_SetSP>(CharacterID, iSP);
  SP = iSP;
}

int BattleCharacter::GetIncreaseAfterSP(int iIncreaseSP) const {
  return Live && MaxSP > 0 ? std::clamp(SP + iIncreaseSP, 0, MaxSP) : SP;
}
