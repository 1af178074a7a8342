#include "battle/skill_info.h"

#include "battle/battle_character.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"
#include "battle/target_ranges.h"
#include "tables/progress_tables.h"

using enum E_BUFFTYPE;

namespace {

using Unit = Ref<BattleCharacter>;

int Truncated(float value) { return static_cast<int>(value); }

bool MayGiveBuff(E_BUFFAPPLYTYPE type, const BattleCharacter& from, const BattleCharacter& to) {
  if (type == E_BUFFAPPLYTYPE::All) return true;
  const bool is_same_team = from.Enemy == to.Enemy;
  return is_same_team == (type == E_BUFFAPPLYTYPE::OnlySameTeam);
}

// Returns the damage that remains. A SkillDamageCutBuff blocks all damage of one hit, and is then removed.
int BlockDamageWithBuff(BattleCharacter& unit, int damage) {
  if (!unit.CheckApplyBuff(SkillDamageCutBuff)) return damage;
  unit.TakeBuff(unit.GetApplyBuffID(SkillDamageCutBuff), 0, false);
  return 0;
}

}  // namespace

void GiveBuffs(const List<int>& buffs, const BattleCharacter& from, BattleCharacter& to) {
  for (const int id : List<int>(buffs))  // a copy, since the effect of a buff may change the list
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(id); row && MayGiveBuff(row->BuffApplyType, from, to))
      to.TakeBuff(id, row->ApplyValue, true);
}

void BurnSkillPoints(const BattleCharacter& attacker, BattleCharacter& victim) {
  if (!attacker.CheckApplyBuff(DoSkillBurnSP)) return;
  const auto burn = attacker.GetApplyBuffInfo(DoSkillBurnSP);
  const bool is_amount = burn->m_iValueType == 1;  // otherwise, the value is a fraction of the attacker's skill points
  const float amount = is_amount ? burn->m_fApplyValue : burn->m_fApplyValue * static_cast<float>(attacker.SP);
  // The victim's own skill points don't matter here. This must stay so, since the results of fights depend on it.
  victim.SetSP(std::max(attacker.SP - Truncated(amount), 0));
}

void DashActionInfo::ResetData() {
  if (m_DashCharacter) m_DashCharacter->m_vecDashPosition = {};
  *this = {};
}

void SkillInfo::Reset() {
  m_DashActionInfo.ResetData();
  *this = {};
}

void SkillInfo::InitializeSkillInfo(Ref<BattleCharacter> apply_character,
    const Shared<const TBL::SKILLDATA>& skill_data, const Shared<const TBL::CHARACTERCOMMONDATA>& character_data) {
  Reset();
  if (!apply_character || !skill_data || !character_data) return;
  const TBL::SKILLDATA& skill = *skill_data;
  m_iSkillID = skill.SkillID;
  SkillAttacker = apply_character;
  m_eSkillTargetRangeType = skill.TargetRangeType;
  m_bIsCellTargetSkill = skill.TargetType == 1;
  m_eSkillApplyTeamType = skill.TeamType;
  m_eSkillEffectType = skill.SkillType;
  m_fSkillEffectValue = skill.ApplyValue;
  if (m_fSkillEffectValue > 0)
    m_fSkillEffectValue = Fight::Instance().GetMasterySkillAppliedValue(
        apply_character, E_MASTERYTYPE::CharacterCard_SkillDamage_UP, m_fSkillEffectValue);
  m_eSkillProjectTileType = skill.ProjectTileType;
  m_iTargetStateCheckType = skill.TargetStateCheckType;
  m_fTableSkillTotalTime = character_data->SkillTotalTime;
  m_fTableSkillEffectActiveTime = character_data->SkillActiveTime;
  m_fTableSkillEffectLifeTime = skill.DotPlayTime;
  m_fTableSkillDotTime = skill.DotActionTime;
  m_fTableSkillCancelCheckTime = skill.SkillCancelCheckTime;
  if (skill.DotPlayTime > 0 && skill.DotActionTime > 0)
    m_DotActionCount = Truncated(skill.DotPlayTime / skill.DotActionTime);
  m_MyBuffList = skill.MyBuffList;
  m_TargetBuffList = skill.TargetBuffList;
  m_SkillStartActionList = skill.SkillStartActionList;
  m_SkillActiveActionList = skill.SkillActiveActionList;
}

// ---- playing ----

void SkillInfo::Play(Ref<BattleCharacter> target, Ref<BattleCharacter> previous_target) {
  if (!SkillAttacker) return;
  m_SkillTarget = target;
  m_PrevTarget = previous_target;
  Play();
}

void SkillInfo::Play(int target_cell_index, Ref<BattleCharacter> previous_target) {
  if (!SkillAttacker) return;
  SkillTargetCell = target_cell_index;
  m_PrevTarget = previous_target;
  Play();
}

void SkillInfo::Play() {
  m_SkillDoActionList.clear();
  m_fCurrentPlayTime = 0;
  m_fSkillTotalTime = m_fTableSkillTotalTime;
  m_fSkillEffectActiveTime = m_fTableSkillEffectActiveTime;
  m_fSkillEffectLifeTime = m_fTableSkillEffectLifeTime;
  m_fSkillCancelCheckTime = m_fTableSkillCancelCheckTime;
  if (m_fSkillEffectActiveTime > 0) {
    AddSkillActionInfo(m_fSkillEffectActiveTime, false);
    for (int i = 1; i < m_DotActionCount; ++i)
      AddSkillActionInfo(m_fSkillEffectActiveTime + m_fTableSkillDotTime * static_cast<float>(i), true);
  }
  for (const int action : m_SkillStartActionList) SkillAttacker->ProcessBattleAction(action);
  if (m_eSkillTargetRangeType == E_TARGETRANGETYPE::Laser || m_bIsCellTargetSkill ||
      m_eSkillEffectType == E_SKILLTYPE::PushEndTarget)
    UpdateSkillApplyCellIndexList();
  m_bIsSkillPlay = true;
}

void SkillInfo::AddSkillActionInfo(float action_time, bool is_dot_action) {
  if (action_time > 0) m_SkillDoActionList.push_back({action_time, is_dot_action});
}

void SkillInfo::ProcessBattleSkill(float delta_time) {
  const bool can_act = SkillAttacker && SkillAttacker->Live && SkillAttacker->State != CharacterState::COMA &&
                       SkillAttacker->State != CharacterState::DRAGMOVE;
  const bool has_target = m_bIsCellTargetSkill || m_SkillTarget;
  const bool is_empty = m_SkillDoActionList.empty() && m_fSkillTotalTime <= 0;
  if (!m_bIsSkillPlay || !can_act || !has_target || is_empty) {
    Stop();
    return;
  }
  m_fCurrentPlayTime += delta_time;
  if (m_DashActionInfo.m_bIsDash) return;
  const bool is_target_dead = m_SkillTarget && !m_SkillTarget->Live;
  if (is_target_dead && m_iTargetStateCheckType == 0 && IsEnableSkillCancel()) {
    Stop();
    return;
  }
  for (size_t i = 0; i < m_SkillDoActionList.size(); ++i) {
    SkillActionInfo& action = m_SkillDoActionList[i];
    if (action.m_bExcuteAction || action.m_fActionTime > m_fCurrentPlayTime) continue;
    action.m_bExcuteAction = true;
    const bool is_repetition = action.m_bIsDotAction;
    // DoSkillAction may end the skill, which clears the list. So `action` must not be used after this call.
    DoSkillAction(SkillAttacker, m_SkillTarget, SkillTargetCell, is_repetition);
    if (!m_bIsSkillPlay) return;
    // After the first effect, the target's death must not stop the skill. The 0 makes IsEnableSkillCancel return false.
    if (!is_repetition) m_fSkillCancelCheckTime = 0;
  }
  if (m_fCurrentPlayTime >= m_fSkillTotalTime) Stop();
}

void SkillInfo::Stop() {
  if (m_bIsStopping) return;
  if (SkillAttacker && SkillAttacker->Live && m_bIsSkillPlay && m_fCurrentPlayTime < m_fSkillTotalTime)
    Report<NetworkVeltrane::S2C_Battle_Zone_Character_SkillCancel>(
        SkillAttacker->CharacterID, SkillAttacker->CurrentGridIndex);
  if (m_DashActionInfo.m_bIsDash && m_DashActionInfo.m_DashCharacter) EndDash(*m_DashActionInfo.m_DashCharacter);
  if (SkillAttacker) {
    BattleAIProcess& ai = SkillAttacker->m_pkBattleAIProcess;
    ai.m_TargetCharacter = m_PrevTarget;
    ai.m_fAddSkillAttackDamage = 0;
    ai.m_bApplyAddSkillAttackDamage = false;
    // m_bIsSkillPlay stays set during ProcessNextAction, so that the unit can't start the skill again at once.
    m_bIsStopping = true;
    if (SkillAttacker->State != CharacterState::COMA) engine::Guarded([&] { ai.ProcessNextAction(0, false); });
    m_bIsStopping = false;
  }
  m_SkillTarget = m_PrevTarget = nullptr;
  SkillTargetCell = -1;
  m_fCurrentPlayTime = 0;
  m_fSkillTotalTime = m_fSkillEffectActiveTime = m_fSkillEffectLifeTime = m_fSkillCancelCheckTime = 0;
  m_SkillDoActionList.clear();
  m_SkillApplyCellIndexList.clear();
  m_DashActionInfo.ResetData();
  m_bIsSkillPlay = false;
}

// ---- targets ----

// Finds the cells that the running skill covers, and reports them to the clients.
void SkillInfo::UpdateSkillApplyCellIndexList() {
  m_SkillApplyCellIndexList.clear();
  if (!SkillAttacker) return;
  const GridManager& grid = GridManager::Instance();
  const auto add = [this](int cell) {
    if (!std::ranges::count(m_SkillApplyCellIndexList, cell)) m_SkillApplyCellIndexList.push_back(cell);
  };
  if (m_bIsCellTargetSkill) {
    const bool with_neighbours = m_eSkillTargetRangeType == E_TARGETRANGETYPE::TargetEightSquare;
    const bool is_single_cell = m_eSkillTargetRangeType == E_TARGETRANGETYPE::TargetOne ||
                                m_eSkillTargetRangeType == E_TARGETRANGETYPE::MaxCurrentHPTargetOne;
    if (SkillTargetCell == -1 || (!with_neighbours && !is_single_cell)) return;  // other ranges leave the list empty
    add(SkillTargetCell);
    if (with_neighbours) std::ranges::for_each(grid.GetSquare(SkillTargetCell, 1), add);
  } else if (m_SkillTarget) {
    // Lasers and pushes cover the line from the attacker through the target to the edge of the board. The cell at the
    // edge must be the last in the list, because PlayPushEndTarget pushes the target towards the last cell.
    const Vector3 from = grid.GetBattleZoneCellPosition(SkillAttacker->CurrentGridIndex);
    const Vector3 step = engine::Normalized(grid.GetBattleZoneCellPosition(m_SkillTarget->CurrentGridIndex) - from);
    if (step == Vector3()) return;
    // A step is shorter than a cell, so several steps can end in the same cell. `add` adds it only once.
    for (Vector3 position = from; grid.GetGridIndex(position) != -1; position = position + step)
      if (const int cell = grid.GetGridIndex(position); cell != SkillAttacker->CurrentGridIndex) add(cell);
  }
  Report<NetworkVeltrane::S2C_Battle_Zone_Skill_ApplyCell_List>(SkillAttacker->CharacterID, m_SkillApplyCellIndexList);
}

List<Ref<BattleCharacter>> SkillInfo::GetSkillRangeApplyBattleCharacterList(Ref<BattleCharacter> active_character,
    Ref<BattleCharacter> target_character, E_TARGETRANGETYPE target_range_type, SKillApplyType apply_type,
    bool is_cell_target_skill) const {
  using enum TargetRange::Area;
  // MeEightSquare only works for actions (table ACTIONDATA), not for skills.
  if (!active_character || target_range_type == E_TARGETRANGETYPE::MeEightSquare) return {};
  const TargetRange& range = TargetRange::Of(target_range_type);
  if (!is_cell_target_skill) {
    // If the range has the area Shape, a shooting skill only fires one shot, at its target. With TargetAndBackX2, this
    // shot also hits the units behind the target when it arrives.
    if (range.area == Shape && m_eSkillProjectTileType != E_PROJECTTILETYPE::None && target_character)
      return {target_character};
    return range.UnitsInRange(active_character, target_character, apply_type, m_SkillApplyCellIndexList);
  }
  const bool covers_target_cell = range.area == Target || range.area == TargetAndAround;
  if (!covers_target_cell) return range.UnitsInRange(active_character, nullptr, apply_type, m_SkillApplyCellIndexList);
  List<Unit> reached;
  for (const int cell : m_SkillApplyCellIndexList)
    if (const Unit unit = Fight::Instance().GetBattleCharacterByCellIndex(cell);
        unit && MayAffect(apply_type, *active_character, *unit))
      reached.push_back(unit);
  return reached;
}

List<Ref<BattleCharacter>> SkillInfo::GetBuffEffectRangeApplyBattleCharacterList(Ref<BattleCharacter> active_character,
    E_BUFFEFFECTRANGETYPE buff_effect_range_type, BuffEffectApplyType apply_type) const {
  if (buff_effect_range_type != E_BUFFEFFECTRANGETYPE::EightSquare || apply_type == BuffEffectApplyType::Self)
    return {};
  const auto applies_to = static_cast<SKillApplyType>(apply_type);  // both enumerations have the same values
  List<Unit> neighbours =
      TargetRange::Of(E_TARGETRANGETYPE::EightSquare).UnitsInRange(active_character, nullptr, applies_to, {});
  std::erase(neighbours, active_character);
  return neighbours;
}

// ---- actions ----

void SkillInfo::DoSkillAction(Ref<BattleCharacter> attacker_character, Ref<BattleCharacter> target_character,
    int cell_index, bool is_dot_action) {
  if (!attacker_character || !m_bIsSkillPlay) return;
  if (!is_dot_action) {
    attacker_character->SetSP(0);
    if (m_bIsCellTargetSkill) attacker_character->PlayCellSkillEffect(cell_index, m_iSkillID);
  }
  const List<Unit> reached =
      GetSkillRangeApplyBattleCharacterList(attacker_character, m_bIsCellTargetSkill ? nullptr : target_character,
          m_eSkillTargetRangeType, m_eSkillApplyTeamType, m_bIsCellTargetSkill);
  DoSkillAction(attacker_character, reached, is_dot_action);
}

void SkillInfo::DoSkillAction(
    Ref<BattleCharacter> attacker_character, const List<Ref<BattleCharacter>>& target_list, bool is_dot_action) {
  BattleCharacter& caster = *attacker_character;
  const int bonus_damage = caster.GetAddSkillEffectValue(Truncated(m_fSkillEffectValue), m_DotActionCount);
  for (const Unit& unit : target_list) {
    if (!unit) continue;
    ApplyEffect(caster, *unit, bonus_damage, is_dot_action);
    if (!m_bIsSkillPlay) return;
    // For a dash, ProcessDashFinish calls DoSkillTargetApplyBuffProcess when the unit arrives.
    if (!is_dot_action && m_eSkillEffectType != E_SKILLTYPE::DashTarget)
      DoSkillTargetApplyBuffProcess(attacker_character, unit);
  }
  if (is_dot_action) return;
  GiveSkillPointsToNeighbours(caster);
  for (const int buff : List<int>(m_MyBuffList))
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(buff)) caster.TakeBuff(buff, row->ApplyValue, true);
  // Shots and dashes run these actions when they arrive.
  if (m_eSkillEffectType != E_SKILLTYPE::ShotProjectTile && m_eSkillEffectType != E_SKILLTYPE::DashTarget)
    for (const int action : List<int>(m_SkillActiveActionList)) caster.ProcessBattleAction(action);
}

// If the caster has a DoSkillSetSP buff, adds the buff's value to the skill points of the units around the caster.
void SkillInfo::GiveSkillPointsToNeighbours(BattleCharacter& caster) const {
  if (!caster.CheckApplyBuff(DoSkillSetSP)) return;
  const auto buff = TBL::BUFFDATA_TABLE::FindById(caster.GetApplyBuffID(DoSkillSetSP));
  if (!buff || buff->ApplyValue <= 0) return;
  for (const Unit& unit :
      GetBuffEffectRangeApplyBattleCharacterList(&caster, buff->BuffEffectRangeType, buff->BuffEffectTeamType))
    unit->SetSP(unit->SP + Truncated(buff->ApplyValue));
}

void SkillInfo::ApplyEffect(BattleCharacter& caster, BattleCharacter& unit, int bonus_damage, bool is_repetition) {
  const int value = Truncated(m_fSkillEffectValue);
  const auto after_blocking = [&](int damage) {  // repetitions of the skill's effect can't be blocked
    return is_repetition ? damage : BlockDamageWithBuff(unit, damage);
  };
  const auto deal_damage = [&](int damage) {
    unit.SetTakeSkillDamage(after_blocking(damage), &caster, m_iSkillID, 0, CharacterDamageType::None,
        m_bIsCellTargetSkill, BattleCharacter::UnchangedSP);
  };
  switch (m_eSkillEffectType) {
    case E_SKILLTYPE::SkillAttackDamage:
      deal_damage(bonus_damage + value);
      if (!is_repetition) GiveBuffs(m_TargetBuffList, caster, unit);
      BurnSkillPoints(caster, unit);
      break;
    case E_SKILLTYPE::SkillAttackDamageEx:
      deal_damage(MultipliedAttackDamage(caster));
      BurnSkillPoints(caster, unit);
      break;
    case E_SKILLTYPE::Heal: unit.SetTakeHP(CharacterHealType::Skill, value, &caster, m_iSkillID, 0); break;
    case E_SKILLTYPE::ApplyBuff: GiveBuffs(m_TargetBuffList, caster, unit); break;
    case E_SKILLTYPE::ShotProjectTile: Shoot(caster, unit, bonus_damage, is_repetition); break;
    case E_SKILLTYPE::DashTarget:
      PlayDashAction(
          &caster, unit.CharacterID, unit.CurrentGridIndex, caster.m_pkBattleAIProcess.m_fDashDurationTime, m_iSkillID);
      break;
    case E_SKILLTYPE::PushEndTarget: PlayPushEndTarget(&caster, &unit, after_blocking(bonus_damage + value)); break;
  }
}

int SkillInfo::MultipliedAttackDamage(const BattleCharacter& caster) const {
  return Truncated(caster.GetCharacterStatValue(CharacterStat::AttackDamage) * m_fSkillEffectValue);
}

void SkillInfo::Shoot(BattleCharacter& caster, BattleCharacter& unit, int bonus_damage, bool is_repetition) {
  BattleAIProcess& ai = caster.m_pkBattleAIProcess;
  const bool uses_attack_damage = m_eSkillProjectTileType == E_PROJECTTILETYPE::SkillAttackDamageEx;
  ProjectTileInfo shot{.ProjectTileType = m_eSkillProjectTileType,
      .PT_StartCharacter = &caster,
      .PT_EndCharacter = &unit,
      .ProjectTileActionList = m_SkillActiveActionList,
      .Speed = ai.ShotSpeed(),
      .SkillID = m_iSkillID,
      .SkillProjectTile = true,
      .AfterHitApplyType = m_eSkillApplyTeamType};
  if (m_eSkillTargetRangeType == E_TARGETRANGETYPE::TargetAndBackX2)
    shot.AfterHitApplyRangeType = m_eSkillTargetRangeType;
  if (uses_attack_damage || m_eSkillProjectTileType == E_PROJECTTILETYPE::Damage) {
    const int added_damage = ai.m_bApplyAddSkillAttackDamage ? Truncated(ai.m_fAddSkillAttackDamage) : 0;
    const int full_damage = uses_attack_damage ? MultipliedAttackDamage(caster)
                                               : bonus_damage + Truncated(m_fSkillEffectValue) + added_damage;
    shot.AttackDamage = is_repetition ? full_damage : BlockDamageWithBuff(unit, full_damage);
    shot.IncreaseSP = Truncated(caster.GetCharacterStatValue(CharacterStat::IncreaseSP));
    if (caster.CheckApplyBuff(DoSkillBurnSP)) shot.DoSkillBurnSPBuffID = caster.GetApplyBuffID(DoSkillBurnSP);
  }
  for (const int buff : m_TargetBuffList)
    if (const auto row = TBL::BUFFDATA_TABLE::FindById(buff); row && MayGiveBuff(row->BuffApplyType, caster, unit))
      shot.ProjectTileBuffList.push_back(buff);
  const float speed = shot.Speed;
  ai.m_BattleProjectTile.Shot(&caster, std::move(shot));
  caster.ShotSkillProjecttile(speed, 0);
}

void SkillInfo::DoSkillTargetApplyBuffProcess(
    Ref<BattleCharacter> attacker_character, Ref<BattleCharacter> apply_character) {
  if (!attacker_character || !apply_character || !attacker_character->CheckApplyBuff(DoSkillTargetApplyBuff)) return;
  for (const int id : attacker_character->GetAllApplyBuffInfo(DoSkillTargetApplyBuff))
    if (const auto buff = attacker_character->GetApplyBuffInfo(id))
      GiveBuffs(buff->m_TargetBuffList, *attacker_character, *apply_character);
}

// ---- dashing ----

void SkillInfo::PlayDashAction(Ref<BattleCharacter> dash_character, int target_id, int dash_position_index,
    float dash_duration_time, int dash_skill_id) {
  m_DashActionInfo.ResetData();
  if (dash_duration_time <= 0 || dash_position_index == -1 || target_id == -1 || !dash_character ||
      !TBL::SKILLDATA_TABLE::FindById(dash_skill_id))
    return;
  GridManager& grid = GridManager::Instance();
  const int landing = grid.FindDashAfterCellIndex(dash_character->CurrentGridIndex, dash_position_index);
  if (landing < 0) return;
  m_DashActionInfo = {.m_DashCharacter = dash_character,
      .m_iTargetCharacterID = target_id,
      .m_iDashPositionIndex = dash_position_index,
      .m_iDashAfterPositionIndex = landing,
      .m_fDashDurationTime = dash_duration_time,
      .m_iDashSkillID = dash_skill_id,
      .m_bIsDash = true};
  grid.SetMoveReservationCharacterID(landing, dash_character->CharacterID);
  dash_character->Dash(dash_position_index, dash_duration_time, landing);
}

void SkillInfo::ProcessDashFinish() {
  const Unit dasher = m_DashActionInfo.m_DashCharacter;
  if (!dasher) return;
  const Unit target = Fight::Instance().GetCharacter(m_DashActionInfo.m_iTargetCharacterID);
  if (target && m_fSkillEffectValue > 0) {
    const int value = Truncated(m_fSkillEffectValue);
    const int damage = BlockDamageWithBuff(*target, dasher->GetAddSkillEffectValue(value, 0) + value);
    target->SetTakeSkillDamage(
        damage, dasher, m_iSkillID, 0, CharacterDamageType::None, false, BattleCharacter::UnchangedSP);
  }
  DoSkillTargetApplyBuffProcess(dasher, target);
  for (const int action : List<int>(m_SkillActiveActionList)) dasher->ProcessBattleAction(action);
  if (!m_DashActionInfo.m_bIsDash) return;  // an action has ended the skill, and with it the dash
  EndDash(*dasher);
  m_PrevTarget = nullptr;
  dasher->SetCharacterMove(dasher->CurrentGridIndex);
  m_DashActionInfo.ResetData();
}

void SkillInfo::EndDash(BattleCharacter& dasher) {
  GridManager& grid = GridManager::Instance();
  grid.SetMoveReservationCharacterID(m_DashActionInfo.m_iDashAfterPositionIndex, 0);
  if (!dasher.Live) return;  // a dead unit occupies no cell
  grid.SetLocatedCharacterIDByIndex(dasher.CurrentGridIndex, 0);
  dasher.CurrentGridIndex = m_DashActionInfo.m_iDashAfterPositionIndex;
  grid.SetLocatedCharacterIDByIndex(dasher.CurrentGridIndex, dasher.CharacterID);
}

// ---- pushing ----

void SkillInfo::PlayPushEndTarget(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target, int damage) {
  constexpr float PushTime = 0.2f;  // seconds
  m_PrevTarget = nullptr;
  if (!attacker || !attacker->Live || !target || !target->Live) {
    Stop();
    return;
  }
  if (target->State == CharacterState::COMA || m_SkillApplyCellIndexList.empty()) return;
  GridManager& grid = GridManager::Instance();
  const int from = target->CurrentGridIndex;
  const int landing = grid.FindPushEndAfterCellIndex(from, m_SkillApplyCellIndexList.back());
  if (landing == -1) return;
  if (landing != from) {
    grid.SetMoveReservationCharacterID(landing, target->CharacterID);
    target->PushEnd(from, landing, PushTime, attacker->CharacterID, damage, m_TargetBuffList);
    return;
  }
  target->SetTakeSkillDamage(damage, attacker, -1, 0, CharacterDamageType::None, false, BattleCharacter::UnchangedSP);
  GiveBuffs(m_TargetBuffList, *attacker, *target);
}
