// Health, shields and skill points, and what happens when no health is left.
#include "battle/battle_character.h"
#include "battle/battle_user_info.h"
#include "battle/fight_record.h"
#include "engine/amount.h"
#include "protocol/battle_character_generated.h"

using namespace NetworkVeltrane;

static constexpr float Late = 0.2f;         // seconds after which a hit is no longer shown
static constexpr float ComaSeconds = 2.5f;  // until a unit with a Revival buff gets up again

static int Rounded(float value) { return static_cast<int>(value + 0.5f); }

int BattleCharacter::ProcessDamage(int iDamage, bool bSkillDamage) const {
  const float armour = GetCharacterStatValue(bSkillDamage ? CharacterStat::SkillAmor : CharacterStat::Amor);
  const auto damage = static_cast<float>(iDamage);
  const float left = damage - armour / (armour + 100) * damage;
  return std::isfinite(left) && left > 0 ? Rounded(left) : iDamage;
}

// ---- skill points ----

int BattleCharacter::GetIncreaseAfterSP(int iIncreaseSP) const {
  const bool gains = Live && MaxSP > 0 && !m_pkBattleAIProcess.m_BattleSkill.IsPlay();
  return gains ? std::clamp(SP + iIncreaseSP, 0, MaxSP) : SP;
}

void BattleCharacter::SetSP(int iSP) {
  if (!Live || State == CharacterState::COMA || (iSP > 0 && MaxSP <= 0)) return;
  if (iSP != SP) Tell<S2C_Battle_Zone_Character_SetSP>(CharacterID, iSP);
  SP = iSP;
  ShowSP();
}

// ---- damage ----

void BattleCharacter::SetTakeDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, bool bCritical,
    CharacterDamageType damageType, int sp, bool bIsBuffDamage) {
  if (!Live || State == CharacterState::COMA || CheckApplyBuff(E_BUFFTYPE::Invincible) ||
      (!bIsBuffDamage && CheckApplyBuff(E_BUFFTYPE::AttackInvalidity)))
    return;
  if (sp >= 0) SetSP(sp);
  const bool maze = Fight::IsMaze();
  const int damage = maze ? ProcessDamage(iDamage, false) : iDamage;
  Tell<S2C_Battle_Zone_Character_Damage>(
      CharacterID, damage, AttackerCharacter ? AttackerCharacter->CharacterID : 0, bCritical, damageType, -1);
  if (maze && AttackerCharacter) {
    const float reflected = GetApplyBuffValue(E_BUFFTYPE::ReflectionDamage, static_cast<float>(damage));
    if (reflected > 0)
      AttackerCharacter->SetTakeDamage(
          static_cast<int>(reflected), nullptr, false, CharacterDamageType::None, -1, false);
  }
  Suffer(damage, AttackerCharacter, false);
  ShowDamage(damage, AttackerCharacter ? AttackerCharacter : Target, bCritical, damageType);
}

void BattleCharacter::SetTakeSkillDamage(int iDamage, Ref<BattleCharacter> AttackerCharacter, int iSkillID, float time,
    CharacterDamageType damageType, bool bIsCellSkill, int sp) {
  if (!Live) return;
  if (sp >= 0) SetSP(sp);
  const bool judge = Fight::Instance().IsJudge();
  const int damage = judge ? ProcessDamage(iDamage, true) : iDamage;
  Tell<S2C_Battle_Zone_Character_SkillDamage>(CharacterID, AttackerCharacter ? AttackerCharacter->CharacterID : 0,
      damage, iSkillID, damageType, bIsCellSkill, -1);
  BattleAIProcess& will = m_pkBattleAIProcess;
  if (judge && AttackerCharacter && AttackerCharacter->CheckApplyBuff(E_BUFFTYPE::Aggro) &&
      will.m_TargetCharacter != AttackerCharacter && !will.m_BattleSkill.IsPlay()) {
    will.m_TargetCharacter = AttackerCharacter;
    SetWait(CurrentGridIndex);
  }
  Suffer(damage, AttackerCharacter, true);
  if (time <= Late) ShowSkillDamage(damage, AttackerCharacter ? AttackerCharacter : Target, bIsCellSkill, damageType);
}

// Subtracts damage from shield and health. The consequences, such as death, follow only while Fight::IsJudge().
void BattleCharacter::Suffer(int damage, Ref<BattleCharacter> attacker, bool skill) {
  const int before = HP;
  Record(damage, attacker, skill);
  if (ShieldHP < 1) {
    HP -= damage;
  } else {
    ShieldHP -= damage;
    if (damage > 0 && ShieldHP < 1) HP += ShieldHP;
    if (ShieldHP < 1) {
      ShieldHP = 0;
      if (Fight::IsMaze()) TakeBuff(GetApplyBuffID(E_BUFFTYPE::Shield), 0, false);
    }
  }
  Fight& battle = Fight::Instance();
  if (Fight::IsMaze() && BossMonster) battle.UpdateBossMonsterHP(damage, false);
  RefreshCharacterHP(HP, MaxHP, ShieldHP, false);
  if (!battle.IsJudge()) return;

  const bool survives = HP > 0;
  if (attacker)
    attacker->StealLife(skill ? E_BUFFTYPE::SkillBloodsucking : E_BUFFTYPE::Bloodsucking, survives ? damage : before);
  if (survives) {
    GoBerserk();
    const float lost = static_cast<float>(damage) / static_cast<float>(MaxHP);
    if (MaxSP > 0) SetSP(GetIncreaseAfterSP(Rounded(lost * 50)));
  } else if (CheckApplyBuff(E_BUFFTYPE::Revival)) {
    FallIntoComa();
  } else {
    if (skill && attacker && attacker->CheckApplyBuff(E_BUFFTYPE::SetFullSPWhenKillBySkill))
      attacker->SetSP(static_cast<int>(attacker->GetCharacterStatValue(CharacterStat::MaxSP)));
    Fall(false);
  }
}

// The participant who owns a unit.
static Shared<BattleUserInfo> Owner(const BattleCharacter& unit, bool of_simulator) {
  const Fight& battle = Fight::Instance();
  switch (unit.BattleAllianceType) {
    case AllianceType::Mine: return battle.GetMyBattleUserInfo();
    case AllianceType::Alience: return battle.GetAnotherBattleUserInfo();
    case AllianceType::Enemy:
      if (of_simulator || IsDuel(battle.seat().BattleZoneType)) return battle.GetAnotherBattleUserInfo();
      break;
    default: break;
  }
  return nullptr;
}

void BattleCharacter::Record(int damage, Ref<BattleCharacter> attacker, bool skill) const {
  if (!attacker) return;
  if (const auto owner = Owner(*attacker, Fight::Instance().seat().simulated))
    owner->AddBattleRoundRecordAttackDamageInfo(attacker->CharacterID, damage, skill);
  if (const auto owner = Owner(*this, false)) owner->AddBattleRoundRecordHitDamageInfo(CharacterID, damage);
}

void BattleCharacter::StealLife(E_BUFFTYPE type, int from) {
  const float stolen = GetApplyBuffValue(type, static_cast<float>(from));
  if (stolen > 0) SetTakeHP(CharacterHealType::Buff, Rounded(stolen), this, 0, 0);
}

void BattleCharacter::GoBerserk() {
  const float threshold = GetApplyBuffValue(E_BUFFTYPE::BerserkerByHP, static_cast<float>(MaxHP));
  if (threshold <= 0 || static_cast<int>(threshold) < HP) return;
  const Shared<ApplyBuffInfo> rage = GetApplyBuffInfo(E_BUFFTYPE::BerserkerByHP);
  for (const int id : List<int>(rage->m_TargetBuffList))
    if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) TakeBuff(id, buff->ApplyValue, true);
  TakeBuff(rage->m_iBuffID, 0, false);
}

// ---- death, coma and revival ----

void BattleCharacter::Fall(bool suicide) {
  Fight& battle = Fight::Instance();
  const auto owner = BattleAllianceType == AllianceType::Mine ? battle.GetMyBattleUserInfo() : nullptr;
  battle.CharacterDie(
      CharacterID, CurrentGridIndex, suicide, battle.GetSoulPointPerPawnCharacter(owner), battle.seat().uaid);
}

void BattleCharacter::FallIntoComa() {
  const int health = static_cast<int>(GetApplyBuffValue(E_BUFFTYPE::Revival, static_cast<float>(MaxHP)));
  const int buff = GetApplyBuffID(E_BUFFTYPE::Revival);
  DeleteApplyBuff(E_BUFFTYPE::Revival);
  SetComa(ComaSeconds, health, buff);
}

void BattleCharacter::SetComa(float fRevivalTime, int iRevivalHP, int iBuffID) {
  CharacterRevivalInfo& revival = m_pkBattleAIProcess.m_BattleRevivalInfo;
  const bool maze = Fight::IsMaze();
  if (!Live || (maze && revival.IsEnableRevivalProcess())) return;
  Tell<S2C_Battle_Zone_Character_Coma>(CharacterID, fRevivalTime, iRevivalHP, iBuffID);
  if (maze)
    revival.SetEnableRevivalProcess(true, CharacterID, fRevivalTime, iRevivalHP, iBuffID);
  else
    RefreshCharacterHP(0, MaxHP, ShieldHP, false);
  ChangeCharacterState(CharacterState::COMA);
}

void BattleCharacter::SetShield(int iShieldHP) {
  if (Live && State != CharacterState::COMA) RefreshCharacterHP(HP, MaxHP, iShieldHP, false);
}

void BattleCharacter::SetTakeHP(
    CharacterHealType eHealType, int iHP, Ref<BattleCharacter> iActionCharacter, int iActionID, float time) {
  const bool maze = Fight::IsMaze();
  if (!Live || (eHealType != CharacterHealType::Revival && State == CharacterState::COMA)) return;
  if (maze && eHealType != CharacterHealType::Revival && CheckApplyBuff(E_BUFFTYPE::HealDecrease)) {
    const float less = GetApplyBuffInfo(E_BUFFTYPE::HealDecrease)->m_fApplyValue;
    if (less > 0) iHP -= static_cast<int>(less * static_cast<float>(iHP));
  }
  Tell<S2C_Battle_Zone_Character_TakeHP>(
      eHealType, CharacterID, iHP, iActionCharacter ? iActionCharacter->CharacterID : 0, iActionID);
  if (maze && BossMonster) Fight::Instance().UpdateBossMonsterHP(-iHP, false);
  RefreshCharacterHP(ClampedSum(HP, iHP), MaxHP, ShieldHP, false);
  if (time <= Late) ShowHeal(iHP, iActionCharacter ? iActionCharacter : Target, eHealType);
}
