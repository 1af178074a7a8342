// Movements other than walking (jumps, drags, dashes and pushes), and skills that aim at a cell.
#include "battle/battle_character.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"

using namespace NetworkVeltrane;

// Returns (0, 0, 0) if there is no such cell.
static Vector3 PositionOf(int cell) { return GridManager::Instance().GetBattleZoneCellPosition(cell); }
static bool Exists(int cell) { return PositionOf(cell) != Vector3(); }

// Whether this program calculates what happens at the end of a dash or push. If not, the server sends it.
static bool CalculatesEndOfMovement() { return Fight::UsesPveRules() || Fight::IsTutorial(); }

// ---- jumps and drags ----

Vector3 BattleCharacter::GetPointOnBezierCurve(const Vector3& start_position, const Vector3& start_up_position,
    const Vector3& target_up_position, const Vector3& target_position, float t) {
  const float u = 1 - t;
  return start_position * (u * u * u) + start_up_position * (3 * u * u * t) + target_up_position * (3 * u * t * t) +
         target_position * (t * t * t);
}

void BattleCharacter::SetJump(int jump_index, float jump_duration_time) {
  if (!Live || State == CharacterState::COMA || !Exists(jump_index)) return;
  Report<S2C_Battle_Zone_Character_Jump>(CharacterID, jump_index, CurrentGridIndex, jump_duration_time);
  SetJump(PositionOf(jump_index), jump_duration_time);
}

void BattleCharacter::SetJump(Vector3 jump_position, float jump_duration_time) {
  if (!Live || State == CharacterState::COMA) return;
  ChangeCharacterState(CharacterState::JUMP);
  const float height = engine::Distance(WorldPosition(object()), jump_position) / 3;
  MoveTo(jump_position, jump_duration_time, height);
}

void BattleCharacter::SetDragMove(int drag_index, float drag_move_duration_time) {
  if (!Live || State == CharacterState::COMA || !Exists(drag_index)) return;
  Report<S2C_Battle_Zone_Character_Drag>(CharacterID, drag_index, CurrentGridIndex, drag_move_duration_time);
  SetDragMove(PositionOf(drag_index), drag_move_duration_time);
}

void BattleCharacter::SetDragMove(Vector3 drag_move_position, float drag_move_duration_time) {
  if (!Live || State == CharacterState::COMA) return;
  ChangeCharacterState(CharacterState::DRAGMOVE);
  MoveTo(drag_move_position, drag_move_duration_time, 0);
}

void BattleCharacter::MoveTo(const Vector3& end, float duration, float height) {
  Face(end);
  if (jump_or_drag_) jump_or_drag_->Stop();
  jump_or_drag_ = StartRoutine(MoveOverTime(end, duration > 0 ? duration : 1, height));
}

Routine BattleCharacter::MoveOverTime(Vector3 end, float duration, float height) {
  const Vector3 start = WorldPosition(object()), up{0, height, 0};
  for (float elapsed = 0; elapsed < duration;) {
    co_await NextFrame{};
    elapsed += engine::Clock::delta;
    const float t = std::min(elapsed / duration, 1.f);
    SetWorldPosition(object(),
        height > 0 ? GetPointOnBezierCurve(start, start + up, end + up, end, t) : engine::Lerp(start, end, t));
  }
}

void BattleCharacter::Land(int cell) {
  OccupyCell(cell);
  m_pkBattleAIProcess.m_TargetCharacter = nullptr;
  if (State == CharacterState::COMA) {  // the unit fell into a coma during the movement; SetWait would end the coma
    SetPosition(cell);
  } else {
    SetWait(cell);
  }
}

void BattleCharacter::StartJumpMove(int jump_move_index, float duration_time) {
  BattleJumpMove& jump = m_pkBattleAIProcess.m_BattleJumpMoveInfo;
  jump.ResetData();
  jump.JumpMove(jump_move_index, duration_time);
}

void BattleCharacter::StartDragMove(int drag_move_index, float duration_time) {
  BattleDragMove& drag = m_pkBattleAIProcess.m_BattleDragMoveInfo;
  drag.ResetData();
  drag.DragMove(drag_move_index, duration_time, {}, {});
}

// ---- dashes ----

void BattleCharacter::Dash(int dash_position_index, float dash_duration_time, int dash_after_position_index) {
  Report<S2C_Battle_Zone_Character_Dash>(
      CharacterID, dash_position_index, dash_duration_time, dash_after_position_index);
  ResetDashInfo();
  m_iDashPositionIndex = dash_position_index;
  m_iDashAfterPositionIndex = dash_after_position_index;
  m_vecDashPosition = PositionOf(dash_position_index);
  m_fDashDurationTime = dash_duration_time;
}

void BattleCharacter::ResetDashInfo() {
  m_vecDashPosition = Vector3();
  m_iDashPositionIndex = m_iDashAfterPositionIndex = -1;
  m_fDashDurationTime = m_fCurDashTime = 0;
}

void BattleCharacter::ProcessCharacterDashAction(float elapsed) {
  m_fCurDashTime += elapsed;
  if (m_fCurDashTime < m_fDashDurationTime) {
    const Vector3 whole_dash = m_vecDashPosition - PositionOf(CurrentGridIndex);
    SetWorldPosition(object(), WorldPosition(object()) + whole_dash * (elapsed / m_fDashDurationTime));
    return;
  }
  SetWorldPosition(object(), m_vecDashPosition);
  if (CalculatesEndOfMovement())
    m_pkBattleAIProcess.m_BattleSkill.ProcessDashFinish();
  else
    SetCharacterMove(m_iDashAfterPositionIndex);
  ResetDashInfo();
}

// ---- pushes ----

void BattleCharacter::PushEnd(int start_position_index, int push_end_position_index, float push_end_duration_time,
    int push_end_attacker_id, int damage, const List<int>& buff_list) {
  Report<S2C_Battle_Zone_Character_PushEnd>(
      CharacterID, start_position_index, push_end_position_index, push_end_duration_time);
  PushEndInfo& push = CharacterPushEndInfo;
  // An earlier push may still be running. Its destination cell must not stay reserved.
  GridManager::Instance().SetMoveReservationCharacterID(push.m_iPushEndPositionIndex, 0);
  push.ResetData();
  if (start_position_index != -1) SetCharacterMove(start_position_index);
  push.m_vecPushStartPosition = WorldPosition(object());
  push.m_iPushEndPositionIndex = push_end_position_index;
  push.m_vecPushEndPosition = PositionOf(push_end_position_index);
  push.m_fPushEndDurationTime = push_end_duration_time;
  push.m_iPushEndAttackerID = push_end_attacker_id;
  push.m_iPushEndAfterDamage = damage;
  push.SetApplyBuffList(buff_list);
  push.IsCurrentPushEnd = true;
}

void BattleCharacter::AdvancePush(float elapsed) {
  PushEndInfo& push = CharacterPushEndInfo;
  if (push.m_fCurPushEndTime < push.m_fPushEndDurationTime) {
    push.m_fCurPushEndTime += elapsed;
    SetWorldPosition(object(), engine::Lerp(push.m_vecPushStartPosition, push.m_vecPushEndPosition,
                                   push.m_fCurPushEndTime / push.m_fPushEndDurationTime));
    return;
  }
  SetWorldPosition(object(), push.m_vecPushEndPosition);
  if (CalculatesEndOfMovement())
    FinishPush();
  else
    SetCharacterMove(push.m_iPushEndPositionIndex);
  push.ResetData();
}

void BattleCharacter::FinishPush() {
  const PushEndInfo push = CharacterPushEndInfo;
  const Ref<BattleCharacter> attacker = Fight::Instance().GetCharacter(push.m_iPushEndAttackerID);
  if (push.m_iPushEndAfterDamage > 0)
    SetTakeSkillDamage(push.m_iPushEndAfterDamage, attacker, /*skill_id=*/0, /*lag=*/0, CharacterDamageType::None,
        /*is_cell_skill=*/false, UnchangedSP);
  if (!Live) return;
  GridManager::Instance().SetMoveReservationCharacterID(push.m_iPushEndPositionIndex, 0);
  Land(push.m_iPushEndPositionIndex);
  if (!attacker) return;
  // The push must end before the unit gets the buffs, since TakeBuff refuses Stun and Silence buffs during a push.
  CharacterPushEndInfo.IsCurrentPushEnd = false;
  GiveBuffs(push.m_vecApplyBuffList, *attacker, *this);
}

// ---- skills that aim at a cell ----

// Only reports the effect. The override in BattleFigure also shows it.
void BattleCharacter::PlayCellSkillEffect(int cell_index, int skill_id) {
  if (!Live) return;
  Report<S2C_Battle_Zone_Character_Skill_Action_Cell>(CharacterID, skill_id, cell_index);
}
