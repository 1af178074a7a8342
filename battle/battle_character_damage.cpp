// Health, shields and skill points, and what happens when no health is left.
#include "battle/battle_character.h"
#include "battle/battle_user_info.h"
#include "battle/fight_report.h"
#include "engine/clamped_int.h"
#include "protocol/battle_character_generated.h"

using namespace NetworkVeltrane;

// If a client is more than this number of seconds behind the server, it applies healing and skill damage without
// showing them.
static constexpr float LongestLag = 0.2f;
static constexpr float ComaSeconds = 2.5f;  // a unit with a Revival buff lies in a coma for this time, and then gets up
// A unit that survives a hit gains SkillPointsPerMaxHP * damage / MaxHP skill points.
static constexpr float SkillPointsPerMaxHP = 50;

static int Rounded(float value) { return static_cast<int>(value + 0.5f); }

int BattleCharacter::ProcessDamage(int full_damage, bool is_skill_damage) const {
  const float armour = GetCharacterStatValue(is_skill_damage ? CharacterStat::SkillAmor : CharacterStat::Amor);
  const auto damage = static_cast<float>(full_damage);
  const float remaining = damage - armour / (armour + 100) * damage;
  // For armour of -100 or less, the formula does not work, and the unit takes the unchanged damage.
  return std::isfinite(remaining) && remaining > 0 ? Rounded(remaining) : full_damage;
}

// ---- skill points ----

int BattleCharacter::GetIncreaseAfterSP(int increase_sp) const {
  const bool can_gain = Live && MaxSP > 0 && !m_pkBattleAIProcess.m_BattleSkill.IsPlay();
  return can_gain ? std::clamp(SP + increase_sp, 0, MaxSP) : SP;
}

void BattleCharacter::SetSP(int sp) {
  if (!Live || State == CharacterState::COMA || (sp > 0 && MaxSP <= 0)) return;
  if (sp != SP) Report<S2C_Battle_Zone_Character_SetSP>(CharacterID, sp);
  SP = sp;
  ShowSP();
}

// ---- damage ----

void BattleCharacter::SetTakeDamage(int full_damage, Ref<BattleCharacter> attacker_character, bool is_critical,
    CharacterDamageType damage_type, int sp, bool is_buff_damage) {
  if (!Live || State == CharacterState::COMA || CheckApplyBuff(E_BUFFTYPE::Invincible) ||
      (!is_buff_damage && CheckApplyBuff(E_BUFFTYPE::AttackInvalidity)))
    return;
  if (sp >= 0) SetSP(sp);
  const bool uses_pve_rules = Fight::UsesPveRules();
  const int damage = uses_pve_rules ? ProcessDamage(full_damage, /*is_skill_damage=*/false) : full_damage;
  Report<S2C_Battle_Zone_Character_Damage>({.CharID = CharacterID,
      .Damage = damage,
      .AttackCharID = attacker_character ? attacker_character->CharacterID : 0,
      .Critical = is_critical,
      .DamageType = damage_type,
      .SP = UnchangedSP});
  if (uses_pve_rules && attacker_character) {
    const float reflected = GetApplyBuffValue(E_BUFFTYPE::ReflectionDamage, static_cast<float>(damage));
    if (reflected > 0)
      attacker_character->SetTakeDamage(static_cast<int>(reflected), nullptr, /*is_critical=*/false,
          CharacterDamageType::None, UnchangedSP, /*is_buff_damage=*/false);
  }
  ApplyDamage(damage, attacker_character, /*is_skill=*/false);
  ShowDamage(damage, attacker_character ? attacker_character : Target, is_critical, damage_type);
}

void BattleCharacter::SetTakeSkillDamage(int full_damage, Ref<BattleCharacter> attacker_character, int skill_id,
    float lag, CharacterDamageType damage_type, bool is_cell_skill, int sp) {
  if (!Live) return;
  if (sp >= 0) SetSP(sp);
  const bool is_calculated_here = Fight::Instance().IsFightCalculatedHere();
  const int damage = is_calculated_here ? ProcessDamage(full_damage, /*is_skill_damage=*/true) : full_damage;
  Report<S2C_Battle_Zone_Character_SkillDamage>({.CharID = CharacterID,
      .AttackCharID = attacker_character ? attacker_character->CharacterID : 0,
      .Damage = damage,
      .SkillID = skill_id,
      .DamageType = damage_type,
      .CellSkill = is_cell_skill,
      .SP = UnchangedSP});
  BattleAIProcess& ai = m_pkBattleAIProcess;
  const bool is_provoked =
      is_calculated_here && attacker_character && attacker_character->CheckApplyBuff(E_BUFFTYPE::Aggro);
  if (is_provoked && ai.m_TargetCharacter != attacker_character && !ai.m_BattleSkill.IsPlay()) {
    ai.m_TargetCharacter = attacker_character;
    SetWait(CurrentGridIndex);
  }
  ApplyDamage(damage, attacker_character, /*is_skill=*/true);
  if (lag <= LongestLag)
    ShowSkillDamage(damage, attacker_character ? attacker_character : Target, is_cell_skill, damage_type);
}

void BattleCharacter::ApplyDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill) {
  const int previous_hp = HP;
  RecordDamage(damage, attacker, is_skill);
  const bool had_shield = ShieldHP > 0;
  const int absorbed = had_shield ? std::min(damage, ShieldHP) : 0;
  ShieldHP -= absorbed;
  HP -= damage - absorbed;
  if (had_shield && ShieldHP == 0 && Fight::UsesPveRules()) RemoveBuff(GetApplyBuffID(E_BUFFTYPE::Shield));
  RefreshCharacterHP(HP, MaxHP, ShieldHP, /*update_tick_marks=*/false);
  Fight& battle = Fight::Instance();
  if (Fight::UsesPveRules() && BossMonster)
    battle.UpdateBossMonsterHP(previous_hp - HP, /*is_round_result_update=*/false);
  // If this program does not calculate the fight, the server sends the consequences, such as the unit's death.
  if (battle.IsFightCalculatedHere()) CalculateConsequences(damage, previous_hp, attacker, is_skill);
}

void BattleCharacter::CalculateConsequences(int damage, int previous_hp, Ref<BattleCharacter> attacker, bool is_skill) {
  const bool survives = HP > 0;
  if (attacker)
    attacker->StealLife(
        is_skill ? E_BUFFTYPE::SkillBloodsucking : E_BUFFTYPE::Bloodsucking, survives ? damage : previous_hp);
  if (survives) {
    UseBerserkerBuffAtLowHP();
    const float lost_fraction = static_cast<float>(damage) / static_cast<float>(MaxHP);
    if (MaxSP > 0) SetSP(GetIncreaseAfterSP(Rounded(lost_fraction * SkillPointsPerMaxHP)));
  } else if (CheckApplyBuff(E_BUFFTYPE::Revival)) {
    FallIntoComa();
  } else {
    if (is_skill && attacker && attacker->CheckApplyBuff(E_BUFFTYPE::SetFullSPWhenKillBySkill))
      attacker->SetSP(static_cast<int>(attacker->GetCharacterStatValue(CharacterStat::MaxSP)));
    Die(/*is_suicide=*/false);
  }
}

// Returns the player who owns the unit, or null if nobody does. In duels, the opponent owns the enemies. In other
// battles, nobody owns them, unless `enemies_have_owner` is true.
static Shared<BattleUserInfo> OwnerOf(const BattleCharacter& unit, bool enemies_have_owner) {
  const Fight& battle = Fight::Instance();
  switch (unit.BattleAllianceType) {
    case AllianceType::Mine: return battle.GetMyBattleUserInfo();
    case AllianceType::Alience: return battle.GetAnotherBattleUserInfo();
    case AllianceType::Enemy:
      if (enemies_have_owner || IsDuel(battle.context().BattleZoneType)) return battle.GetAnotherBattleUserInfo();
      break;
    default: break;
  }
  return nullptr;
}

void BattleCharacter::RecordDamage(int damage, Ref<BattleCharacter> attacker, bool is_skill) const {
  if (!attacker) return;
  // Damage by enemies is recorded in duels and in the balance simulator. Damage to enemies is recorded only in duels.
  const bool in_simulator = Fight::Instance().context().simulated;
  if (const auto owner = OwnerOf(*attacker, in_simulator))
    owner->AddBattleRoundRecordAttackDamageInfo(attacker->CharacterID, damage, is_skill);
  if (const auto owner = OwnerOf(*this, /*enemies_have_owner=*/false))
    owner->AddBattleRoundRecordHitDamageInfo(CharacterID, damage);
}

void BattleCharacter::StealLife(E_BUFFTYPE buff_type, int damage) {
  const float stolen = GetApplyBuffValue(buff_type, static_cast<float>(damage));
  if (stolen > 0) SetTakeHP(CharacterHealType::Buff, Rounded(stolen), this, /*skill_or_buff_id=*/0, /*lag=*/0);
}

// If the unit has a BerserkerByHP buff, and its health has fallen to the buff's threshold, replaces this buff with the
// buffs in its m_TargetBuffList.
void BattleCharacter::UseBerserkerBuffAtLowHP() {
  const float threshold = GetApplyBuffValue(E_BUFFTYPE::BerserkerByHP, static_cast<float>(MaxHP));
  if (threshold <= 0 || static_cast<int>(threshold) < HP) return;
  const Shared<ApplyBuffInfo> buff = GetApplyBuffInfo(E_BUFFTYPE::BerserkerByHP);
  for (const int id : List<int>(buff->m_TargetBuffList))
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(id)) TakeBuff(id, row->ApplyValue, /*take=*/true);
  RemoveBuff(buff->m_iBuffID);
}

// ---- death and coma ----

void BattleCharacter::Die(bool is_suicide) {
  Fight& battle = Fight::Instance();
  const auto owner = BattleAllianceType == AllianceType::Mine ? battle.GetMyBattleUserInfo() : nullptr;
  battle.CharacterDie(
      CharacterID, CurrentGridIndex, is_suicide, battle.GetSoulPointPerPawnCharacter(owner), battle.context().uaid);
}

void BattleCharacter::FallIntoComa() {
  const int revival_hp = static_cast<int>(GetApplyBuffValue(E_BUFFTYPE::Revival, static_cast<float>(MaxHP)));
  const int buff_id = GetApplyBuffID(E_BUFFTYPE::Revival);
  DeleteApplyBuff(E_BUFFTYPE::Revival);
  SetComa(ComaSeconds, revival_hp, buff_id);
}

void BattleCharacter::SetComa(float revival_time, int revival_hp, int buff_id) {
  CharacterRevivalInfo& revival = m_pkBattleAIProcess.m_BattleRevivalInfo;
  const bool uses_pve_rules = Fight::UsesPveRules();
  if (!Live || (uses_pve_rules && revival.IsEnableRevivalProcess())) return;
  Report<S2C_Battle_Zone_Character_Coma>(CharacterID, revival_time, revival_hp, buff_id);
  if (uses_pve_rules)
    revival.SetEnableRevivalProcess(/*enable=*/true, CharacterID, revival_time, revival_hp, buff_id);
  else
    RefreshCharacterHP(0, MaxHP, ShieldHP, /*update_tick_marks=*/false);
  ChangeCharacterState(CharacterState::COMA);
}

// ---- shield and healing ----

void BattleCharacter::SetShield(int shield_hp) {
  if (Live && State != CharacterState::COMA) RefreshCharacterHP(HP, MaxHP, shield_hp, /*update_tick_marks=*/false);
}

void BattleCharacter::SetTakeHP(
    CharacterHealType heal_type, int hp, Ref<BattleCharacter> healer_character, int skill_or_buff_id, float lag) {
  const bool uses_pve_rules = Fight::UsesPveRules();
  if (!Live || (heal_type != CharacterHealType::Revival && State == CharacterState::COMA)) return;
  if (uses_pve_rules && heal_type != CharacterHealType::Revival && CheckApplyBuff(E_BUFFTYPE::HealDecrease)) {
    const float reduction = GetApplyBuffInfo(E_BUFFTYPE::HealDecrease)->m_fApplyValue;
    if (reduction > 0) hp -= static_cast<int>(reduction * static_cast<float>(hp));
  }
  Report<S2C_Battle_Zone_Character_TakeHP>({.HealType = heal_type,
      .CharID = CharacterID,
      .HP = hp,
      .ActionCharID = healer_character ? healer_character->CharacterID : 0,
      .ActionID = skill_or_buff_id});
  const int previous_hp = HP;
  RefreshCharacterHP(ClampedSum(HP, hp), MaxHP, ShieldHP, /*update_tick_marks=*/false);
  if (uses_pve_rules && BossMonster)
    Fight::Instance().UpdateBossMonsterHP(previous_hp - HP, /*is_round_result_update=*/false);
  if (lag <= LongestLag) ShowHeal(hp, healer_character ? healer_character : Target, heal_type);
}
