// The actions in the table ACTIONDATA, such as damage, healing or a buff, and the conditions for attacks, skills and
// effects.
#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/target_ranges.h"

// Applies the action to all units in its range. On a client whose fight is calculated by the server, does nothing,
// since the server sends the results of the action.
void BattleCharacter::ProcessBattleAction(int action_id) {
  const auto action = TBL::ACTIONDATA_TABLE::FindById(action_id);
  if (!Live || State == CharacterState::NONE || !action || !Fight::Instance().IsFightCalculatedHere()) return;
  const auto targets = m_pkBattleAIProcess.GetActionRangeApplyBattleCharacterList(
      this, m_pkBattleAIProcess.m_TargetCharacter, action->TargetRangeType, action->TeamType);
  for (const Ref<BattleCharacter>& unit : targets)
    if (unit) unit->ApplyAction(*action, *this);
  if (action->ActionType != E_ACTIONTYPE::SuicideBombing || !Live) return;
  // This unit has blown itself up, so it dies. If it has a Revival buff, it falls into a coma instead.
  if (!CheckApplyBuff(E_BUFFTYPE::Revival)) {
    Die(/*is_suicide=*/true);
    return;
  }
  if (ShieldHP > 0) RemoveBuff(GetApplyBuffID(E_BUFFTYPE::Shield));
  RefreshCharacterHP(0, MaxHP, 0, /*update_tick_marks=*/false);
  FallIntoComa();
}

// Applies an action of the unit `actor` to this unit.
void BattleCharacter::ApplyAction(const TBL::ACTIONDATA& action, BattleCharacter& actor) {
  BattleAIProcess& ai = m_pkBattleAIProcess;
  const auto sp_after_hit = [this] {
    return GetIncreaseAfterSP(static_cast<int>(GetCharacterStatValue(CharacterStat::IncreaseSP)));
  };
  const auto take_buff = [&] {
    const auto buff = action.ActionID > 0 ? TBL::BUFFDATA_TABLE::FindById(action.ActionID) : nullptr;
    if (buff) TakeBuff(action.ActionID, buff->ApplyValue, /*take=*/true);
  };
  constexpr int TargetHasHarmfulBuff = 1;  // a value of ACTIONDATA::Condition
  const auto condition_met = [&] {
    if (action.Condition != TargetHasHarmfulBuff) return true;
    const Ref<BattleCharacter>& target = ai.m_TargetCharacter;
    return target && target->IsEnableApplyBattleAction(/*check_hide=*/true) && target->IsStateAbnormality();
  };
  const int amount = static_cast<int>(action.ActionValue);
  switch (action.ActionType) {
    case E_ACTIONTYPE::Buff: take_buff(); break;
    case E_ACTIONTYPE::Damage:
      SetTakeDamage(
          amount, &actor, /*is_critical=*/false, CharacterDamageType::None, sp_after_hit(), /*is_buff_damage=*/false);
      break;
    case E_ACTIONTYPE::AddSpecialAttackDamage:
      ai.m_fAddSpecialAttackDamage += action.ActionValue;
      if (condition_met()) ai.m_bApplySpecialAttack = true;
      break;
    case E_ACTIONTYPE::AddSkillAttackDamage:
      ai.m_fAddSkillAttackDamage += action.ActionValue;
      if (condition_met()) ai.m_bApplyAddSkillAttackDamage = true;
      break;
    case E_ACTIONTYPE::SuicideBombing:
      if (this == &actor) return;
      SetTakeSkillDamage(static_cast<int>(actor.GetCharacterStatValue(CharacterStat::MaxHP) * action.ActionValue),
          &actor, /*skill_id=*/0, /*lag=*/0, CharacterDamageType::None, /*is_cell_skill=*/false, sp_after_hit());
      take_buff();
      break;
    case E_ACTIONTYPE::Heal:
      SetTakeHP(CharacterHealType::None, amount, &actor, /*skill_or_buff_id=*/0, /*lag=*/0);
      break;
    case E_ACTIONTYPE::EraseBuff:
      if (const auto buff = GetApplyBuffInfo(static_cast<E_BUFFTYPE>(action.ActionID))) RemoveBuff(buff->m_iBuffID);
  }
}

// Runs the actions of DeathCountAction buffs, which count the deaths in the unit's own team, and of KillCountAction
// buffs, which count those in the other team. A buff with the value 3 runs its actions after every third death.
void BattleCharacter::ProcessCountAction() {
  const Fight& battle = Fight::Instance();
  // The units with `Enemy` set are the blue team.
  const int blue_deaths = battle.m_iBlueTeamDeathCount, red_deaths = battle.m_iRedTeamDeathCount;
  for (const auto& [type, deaths] : {std::pair(E_BUFFTYPE::DeathCountAction, Enemy ? blue_deaths : red_deaths),
           std::pair(E_BUFFTYPE::KillCountAction, Enemy ? red_deaths : blue_deaths)}) {
    if (!CheckApplyBuff(type)) continue;
    const Shared<ApplyBuffInfo> buff = GetApplyBuffInfo(type);
    if (deaths - buff->m_iPrevActionCount < static_cast<int>(GetApplyBuffValue(type, 0))) continue;
    buff->m_iPrevActionCount = deaths;
    for (const int action : List<int>(buff->m_ApplyActionList)) ProcessBattleAction(action);
  }
}

// ---- conditions ----

bool BattleCharacter::IsEnableApplyBattleAction(bool check_hide) const {
  return Live && State != CharacterState::COMA && !IsCurrentDash() && !CharacterPushEndInfo.IsCurrentPushEnd &&
         !(check_hide && CheckApplyBuff(E_BUFFTYPE::Hide));
}

static constexpr E_BUFFTYPE AbnormalStates[] = {E_BUFFTYPE::Stun, E_BUFFTYPE::Burn, E_BUFFTYPE::Silence,
    E_BUFFTYPE::Weaken, E_BUFFTYPE::Restriction, E_BUFFTYPE::Blindness};

bool BattleCharacter::IsStateAbnormality() const {
  return std::ranges::any_of(AbnormalStates, [this](E_BUFFTYPE type) { return CheckApplyBuff(type); });
}
bool BattleCharacter::IsStateAbnormalityBuff(int buff_id) {
  const auto buff = TBL::BUFFDATA_TABLE::FindById(buff_id);
  return buff && std::ranges::count(AbnormalStates, buff->BuffType);
}

bool BattleCharacter::IsEnablePlaySkill(Ref<BattleCharacter> target_character) const {
  const int needed_sp = static_cast<int>(GetCharacterStatValue(CharacterStat::MaxSP));
  const SkillInfo& skill = m_pkBattleAIProcess.m_BattleSkill;
  if (needed_sp <= 0 || SP < needed_sp || !target_character || skill.IsPlay()) return false;
  return !TargetRange::Of(skill.GetTargetRangeType()).needs_target_in_range ||
         Fight::Instance().CheckAttackEnable(const_cast<BattleCharacter*>(this), target_character) ==
             AttackCheckType::AttackEnable;
}

bool BattleCharacter::IsSkillEffectOnState() const {
  return Live && State != CharacterState::WIN && !CheckApplyBuff(E_BUFFTYPE::Stun);
}

const List<int>& BattleCharacter::GetSkillApplyCellIndexList() const {
  return m_pkBattleAIProcess.m_BattleSkill.GetSkillApplyCellIndexList();
}
