#include "battle/battle_trap.h"

#include "battle/battle_character.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"
#include "protocol/battle_round_generated.h"
#include "tables/card_tables.h"

using namespace NetworkVeltrane;

using Unit = Ref<BattleCharacter>;

BattleTrap::BattleTrap(int trap_id, int card_id, int grade, int level, int position_index,
    BattleTeamType trap_team_type, BattleLocationType trap_location_type)
    : m_iTrapID(trap_id),
      m_iTableID(card_id),
      m_iGrade(grade),
      m_iLevel(level),
      m_eTeamType(trap_team_type),
      m_iPositionIndex(position_index),
      m_eTrapLocationType(trap_location_type) {
  RefreshBattleTrapData();
}

void BattleTrap::RefreshBattleTrapData() {
  const auto grade = TBL::TRAPGRADEDATA_TABLE::FindById(TBL::GradeKey(m_iTableID, m_iGrade));
  const auto common = TBL::TRAPCOMMONDATA_TABLE::FindById(m_iTableID);
  if (!grade || !common) return;
  m_eBattleTrapState = BattleTrapStateType::Wait;
  m_eTrapActiveType = common->TrapActiveType;
  m_eTrapActiveDurationType = common->TrapActiveDurationType;
  m_fTrapEnableTime = m_fTrapActiveStartTime = m_fTrapActiveDurationTime = m_fTrapActiveApplyIntervalTime = 0;
  m_TrapActionList.clear();
  const auto add = [this](const auto& row) {
    m_fTrapEnableTime += row.TrapEnableTime;
    m_fTrapActiveStartTime += row.TrapActiveStartTime;
    m_fTrapActiveDurationTime += row.TrapActiveDurationTime;
    m_fTrapActiveApplyIntervalTime += row.TrapActiveApplyIntervalTime;
    m_TrapActionList.insert(m_TrapActionList.end(), row.TrapActionList.begin(), row.TrapActionList.end());
  };
  add(*grade);
  const auto level = m_iLevel >= 2 ? TBL::TRAPLEVELDATA_TABLE::FindById(TBL::LevelKey(m_iTableID, m_iLevel)) : nullptr;
  if (level) add(*level);
}

void BattleTrap::Reset() {
  if (m_trap) m_trap->ReturnObj();
  *this = {};
}

// ---- states ----

void BattleTrap::ProcessBattleTrapAction(float delta_time) {
  if (m_eBattleTrapState == BattleTrapStateType::Expired) return;
  m_fTrapCurrentTime += delta_time;
  switch (m_eBattleTrapState) {
    case BattleTrapStateType::Wait:
      if (m_fTrapCurrentTime < m_fTrapEnableTime) return;
      m_fTrapCurrentTime -= m_fTrapEnableTime;
      ChangeState(BattleTrapStateType::Enable);
      break;
    case BattleTrapStateType::Enable:
      if (!CheckTrapActive()) return;
      m_fTrapCurrentActiveTime = 0;
      // A timer can run out in the middle of a step. The rest of the step already belongs to the state Active.
      m_fTrapCurrentTime =
          m_eTrapActiveType == E_TRAPACTIVETYPE::Time ? m_fTrapCurrentTime - m_fTrapActiveStartTime : 0;
      ChangeState(BattleTrapStateType::Active);
      DoTrapAction();
      break;
    case BattleTrapStateType::Active: {
      m_fTrapCurrentActiveTime += delta_time;
      if (CheckTrapExpire()) {
        m_fTrapCurrentTime = m_fTrapCurrentActiveTime = 0;
        ChangeState(BattleTrapStateType::Expired);
        break;
      }
      if (m_fTrapActiveApplyIntervalTime <= 0) return;
      const int times = static_cast<int>(m_fTrapCurrentActiveTime / m_fTrapActiveApplyIntervalTime);
      for (int i = 0; i < times; ++i) DoTrapAction();
      m_fTrapCurrentActiveTime -= static_cast<float>(times) * m_fTrapActiveApplyIntervalTime;
      break;
    }
    default: break;
  }
}

void BattleTrap::ChangeState(BattleTrapStateType state) {
  m_eBattleTrapState = state;
  Fight::Instance().BattleTrapChangeState(m_iTrapID, state);
}

bool BattleTrap::CheckTrapActive() const {
  if (m_eTrapActiveType == E_TRAPACTIVETYPE::Time) return m_fTrapCurrentTime >= m_fTrapActiveStartTime;
  const Unit unit = Fight::Instance().GetBattleCharacterByCellIndex(m_iPositionIndex);
  if (!unit) return false;
  if (m_eTrapActiveType == E_TRAPACTIVETYPE::CellCollisionAny) return true;
  const bool is_same_team = unit->TeamType == m_eTeamType;
  return is_same_team == (m_eTrapActiveType == E_TRAPACTIVETYPE::CellCollisionSameTeam);
}

bool BattleTrap::CheckTrapExpire() const {
  return m_eTrapActiveDurationType == E_TRAPACTIVEDURATIONTYPE::Once || m_fTrapCurrentTime >= m_fTrapActiveDurationTime;
}

// ---- actions ----

static void ApplyTrapAction(const TBL::ACTIONDATA& action, BattleCharacter& unit) {
  switch (action.ActionType) {
    case E_ACTIONTYPE::Damage:
      unit.SetTakeDamage(static_cast<int>(action.ActionValue), nullptr, /*is_critical=*/false,
          CharacterDamageType::None, BattleCharacter::UnchangedSP, /*is_buff_damage=*/false);
      break;
    case E_ACTIONTYPE::Buff:
      if (const auto buff = TBL::BUFFDATA_TABLE::FindById(action.ActionID))
        unit.TakeBuff(action.ActionID, buff->ApplyValue, /*take=*/true);
      break;
    case E_ACTIONTYPE::EraseBuff:
      if (const auto type = static_cast<E_BUFFTYPE>(action.ActionID); unit.CheckApplyBuff(type))
        unit.RemoveBuff(unit.GetApplyBuffID(type));
      break;
    default: break;
  }
}

void BattleTrap::DoTrapAction() {
  for (const int id : List<int>(m_TrapActionList)) {
    const auto action = TBL::ACTIONDATA_TABLE::FindById(id);
    if (!action) continue;
    for (const Unit& unit : GetTrapActionApplyBattleCharacterList(
             m_iPositionIndex, m_eTeamType, action->TargetRangeType, action->TeamType, m_eTrapLocationType))
      ApplyTrapAction(*action, *unit);
  }
}

List<Ref<BattleCharacter>> BattleTrap::GetTrapActionApplyBattleCharacterList(int trap_position_index,
    BattleTeamType trap_team_type, E_TARGETRANGETYPE target_range_type, SKillApplyType apply_type,
    BattleLocationType trap_location_type) const {
  const GridManager& grid = GridManager::Instance();
  const Fight& battle = Fight::Instance();
  const auto is_affected = [&](const Unit& unit) {
    const bool is_same_team = unit->TeamType == trap_team_type;
    return apply_type == (is_same_team ? SKillApplyType::SameTeam : SKillApplyType::EnemyTeam);
  };
  List<Unit> reached;
  const auto add_if = [&](auto matches) {
    std::ranges::copy_if(battle.m_listCharacterInfo, std::back_inserter(reached), matches);
  };
  const auto add_units_near = [&](int range) {
    add_if([&](const Unit& unit) {
      return is_affected(unit) && grid.CheckIncludeRange(trap_position_index, unit->CurrentGridIndex, range);
    });
  };
  const auto add_units_on = [&](const List<int>& cells) {
    for (const int cell : cells)
      if (const Unit unit = battle.GetBattleCharacterByCellIndex(cell); unit && is_affected(unit))
        reached.push_back(unit);
  };
  const int row = grid.GetRow(trap_position_index), column = grid.GetColumn(trap_position_index);
  switch (target_range_type) {
    case E_TARGETRANGETYPE::TargetOne: add_units_on({trap_position_index}); break;
    // The next two ranges already name the team, so apply_type is ignored.
    case E_TARGETRANGETYPE::AllFriendlyTeams:
      add_if([&](const Unit& unit) { return unit->TeamType == trap_team_type; });
      break;
    case E_TARGETRANGETYPE::AllEnemyTeams:
      add_if([&](const Unit& unit) { return unit->TeamType != trap_team_type; });
      break;
    case E_TARGETRANGETYPE::EightSquare: add_units_near(1); break;
    case E_TARGETRANGETYPE::DoubleEightSquare: add_units_near(2); break;
    case E_TARGETRANGETYPE::TargetAndSide:
      add_units_on({trap_position_index, grid.GetGridIndex(row, column - 1), grid.GetGridIndex(row, column + 1)});
      break;
    case E_TARGETRANGETYPE::Cross:
    case E_TARGETRANGETYPE::TargetUpperLeftSquare:
      add_units_on(grid.GetIncludeCellIndexRangeType(
          trap_position_index, trap_position_index, target_range_type, trap_location_type));
      break;
    default: break;
  }
  return reached;
}

// ---- all traps of a battle ----

void Fight::ProcessBattleTrap(float delta_time) {
  for (const auto& trap : List<Shared<BattleTrap>>(m_BattleTrapInfoList)) trap->ProcessBattleTrapAction(delta_time);
}

void Fight::AddBattleTrap(int trap_id, int card_id, int grade, int level, int position_index,
    BattleTeamType trap_team_type, BattleLocationType user_location_type) {
  const auto has_id = [&](const auto& trap) { return trap->m_iTrapID == trap_id; };
  if (std::ranges::any_of(m_BattleTrapInfoList, has_id)) return;
  const auto trap =
      std::make_shared<BattleTrap>(trap_id, card_id, grade, level, position_index, trap_team_type, user_location_type);
  m_BattleTrapInfoList.push_back(trap);
  CreateTrap(trap, user_location_type);
}

void Fight::BattleTrapChangeState(int trap_id, BattleTrapStateType state) {
  const auto trap =
      std::ranges::find(m_BattleTrapInfoList, trap_id, [](const auto& other) { return other->m_iTrapID; });
  if (trap == m_BattleTrapInfoList.end()) return;
  Report<S2C_Battle_Zone_ChangeState_BattleTrap>(trap_id, state);
  ShowTrapState(**trap, state);
}

void Fight::DeleteAllBattleTrap() {
  for (const auto& trap : m_BattleTrapInfoList) trap->Reset();
  m_BattleTrapInfoList.clear();
}

void Fight::RecvBattleZoneCreateBattleTrap(const S2C_Battle_Zone_Create_BattleTrap& data) {
  for (const BattleTrapInfo* trap : data.CreateBattleTraps())
    if (trap)
      AddBattleTrap(trap->TrapID(), trap->TableID(), trap->Grade(), trap->Level(), trap->Position(), trap->TeamType(),
          context().location);
  m_bPrevProcessBattleTrap = !data.CreateBattleTraps().empty();
  m_fPrevProcessBattleTrapDelayTime = 0;
}
