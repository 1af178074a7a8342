#include "battle/battle_moves.h"

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"

// ---- jumps and drags ----

// Called when the movement starts, so that no other unit goes to the cell.
static void OccupyDestination(int cell, const BattleCharacter& unit) {
  GridManager::Instance().SetLocatedCharacterIDByIndex(cell, unit.CharacterID);
}
// Called when the movement ends or is cancelled. Frees the cell for other units if this unit has not reached it.
static void FreeDestination(int cell, const Ref<BattleCharacter>& unit) {
  if (cell == -1 || !unit || unit->CurrentGridIndex == cell) return;
  GridManager& grid = GridManager::Instance();
  if (grid.GetLocatedCharacterID(cell) == unit->CharacterID) grid.SetLocatedCharacterIDByIndex(cell, 0);
}

void BattleJumpMove::InitialzeInfo(Ref<BattleCharacter> unit) {
  if (unit) m_pkJumpMoveCharacter = unit;
}
void BattleJumpMove::ResetData() {
  FreeDestination(m_iJumpMovePositionIndex, m_pkJumpMoveCharacter);
  *this = {.m_pkJumpMoveCharacter = m_pkJumpMoveCharacter};
}

void BattleJumpMove::JumpMove(int move_position_index, float duration_time) {
  if (duration_time <= 0 || move_position_index == -1 || !m_pkJumpMoveCharacter) return;
  m_iJumpMovePositionIndex = move_position_index;
  m_fJumpMoveDurationTime = duration_time;
  m_fCurrentTime = 0;
  OccupyDestination(move_position_index, *m_pkJumpMoveCharacter);
  m_pkJumpMoveCharacter->m_pkBattleAIProcess.m_TargetCharacter = nullptr;
  m_pkJumpMoveCharacter->SetJump(move_position_index, duration_time);
}

void BattleJumpMove::ProcessJumpMove(float delta_time) {
  m_fCurrentTime += delta_time;
  if (m_fCurrentTime < m_fJumpMoveDurationTime) return;
  m_pkJumpMoveCharacter->Land(m_iJumpMovePositionIndex);
  ResetData();
}

void BattleDragMove::InitialzeInfo(Ref<BattleCharacter> unit) {
  if (unit) m_DragMoveCharacter = unit;
}
void BattleDragMove::ResetData() {
  FreeDestination(m_iDragMovePositionIndex, m_DragMoveCharacter);
  *this = {.m_DragMoveCharacter = m_DragMoveCharacter};
}

void BattleDragMove::DragMove(
    int move_position_index, float duration_time, const List<int>& buff_list, const List<int>& action_list) {
  if (duration_time <= 0 || move_position_index == -1 || !m_DragMoveCharacter) return;
  m_iDragMovePositionIndex = move_position_index;
  m_fDragMoveDurationTime = duration_time;
  m_fCurrentTime = 0;
  m_ApplyBuffList.insert(m_ApplyBuffList.end(), buff_list.begin(), buff_list.end());
  m_ApplyActionList.insert(m_ApplyActionList.end(), action_list.begin(), action_list.end());
  OccupyDestination(move_position_index, *m_DragMoveCharacter);
  m_DragMoveCharacter->m_pkBattleAIProcess.m_TargetCharacter = nullptr;
  m_DragMoveCharacter->SetDragMove(move_position_index, duration_time);
}

void BattleDragMove::ProcessDragMove(float delta_time) {
  m_fCurrentTime += delta_time;
  if (m_fCurrentTime < m_fDragMoveDurationTime) return;
  BattleCharacter& unit = *m_DragMoveCharacter;
  unit.Land(m_iDragMovePositionIndex);
  const BattleDragMove finished = *this;
  ResetData();  // must come before the buffs and actions, which may start another drag
  if (!Fight::Instance().IsFightCalculatedHere()) return;
  unit.m_pkBattleAIProcess.SetEnemeyCharacterTargetMe(/*range=*/1);
  for (const int id : finished.m_ApplyBuffList)
    if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) unit.TakeBuff(id, buff->ApplyValue, /*take=*/true);
  for (const int action : finished.m_ApplyActionList) unit.ProcessBattleAction(action);
}

// ---- pushes ----

void PushEndInfo::SetApplyBuffList(const List<int>& buff_list) {
  if (!buff_list.empty()) m_vecApplyBuffList = buff_list;
}

// ---- revival from a coma ----

void CharacterRevivalInfo::SetEnableRevivalProcess(
    bool enable, int character_id, float revival_time, int revival_hp, int revival_buff_id) {
  ResetData();
  if (!enable) return;
  m_iCharacterID = character_id;
  m_fRevivalTime = revival_time;
  m_iRevivalHP = revival_hp;
  m_iRevivalBuffID = revival_buff_id;
  m_bEnableRevivalProcess = true;
}

void CharacterRevivalInfo::ProcessCharacterRevival(float delta_time) {
  if (!m_bEnableRevivalProcess) return;
  if (m_iCharacterID < 0 || m_fRevivalTime <= 0) {
    ResetData();
    return;
  }
  m_fCurrentTime += delta_time;
  if (m_fCurrentTime < m_fRevivalTime) return;
  const CharacterRevivalInfo revival = std::exchange(*this, {});
  const Ref<BattleCharacter> unit = Fight::Instance().GetCharacter(revival.m_iCharacterID);
  if (!unit || unit->State != CharacterState::COMA) return;
  unit->SetTakeHP(CharacterHealType::Revival, revival.m_iRevivalHP, unit, revival.m_iRevivalBuffID, /*lag=*/0);
  unit->SetWait(unit->CurrentGridIndex);
}
