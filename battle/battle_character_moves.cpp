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

Vector3 BattleCharacter::GetPointOnBezierCurve(
    const Vector3& startPos, const Vector3& startUpPos, const Vector3& targetUpPos, const Vector3& targetPos, float t) {
  const float u = 1 - t;
  return startPos * (u * u * u) + startUpPos * (3 * u * u * t) + targetUpPos * (3 * u * t * t) +
         targetPos * (t * t * t);
}

void BattleCharacter::SetJump(int jumpIndex, float fJumpDurationTime) {
  if (!Live || State == CharacterState::COMA || !Exists(jumpIndex)) return;
  Report<S2C_Battle_Zone_Character_Jump>(CharacterID, jumpIndex, CurrentGridIndex, fJumpDurationTime);
  SetJump(PositionOf(jumpIndex), fJumpDurationTime);
}

void BattleCharacter::SetJump(Vector3 JumpPos, float fJumpDurationTime) {
  if (!Live || State == CharacterState::COMA) return;
  ChangeCharacterState(CharacterState::JUMP);
  const float height = engine::Distance(WorldPosition(object()), JumpPos) / 3;
  MoveTo(JumpPos, fJumpDurationTime, height);
}

void BattleCharacter::SetDragMove(int DragIndex, float fDragMoveDurationTime) {
  if (!Live || State == CharacterState::COMA || !Exists(DragIndex)) return;
  Report<S2C_Battle_Zone_Character_Drag>(CharacterID, DragIndex, CurrentGridIndex, fDragMoveDurationTime);
  SetDragMove(PositionOf(DragIndex), fDragMoveDurationTime);
}

void BattleCharacter::SetDragMove(Vector3 DragMovePos, float fDragMoveDurationTime) {
  if (!Live || State == CharacterState::COMA) return;
  ChangeCharacterState(CharacterState::DRAGMOVE);
  MoveTo(DragMovePos, fDragMoveDurationTime, 0);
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

void BattleCharacter::StartJumpMove(int iJumpMoveIndex, float fDurationTime) {
  BattleJumpMove& jump = m_pkBattleAIProcess.m_BattleJumpMoveInfo;
  jump.ResetData();
  jump.JumpMove(iJumpMoveIndex, fDurationTime);
}

void BattleCharacter::StartDragMove(int DragMoveIndex, float fDurationTime) {
  BattleDragMove& drag = m_pkBattleAIProcess.m_BattleDragMoveInfo;
  drag.ResetData();
  drag.DragMove(DragMoveIndex, fDurationTime, {}, {});
}

// ---- dashes ----

void BattleCharacter::Dash(int iDashPositionIndex, float fDashDurationTime, int iDashAfterPositionIndex) {
  Report<S2C_Battle_Zone_Character_Dash>(CharacterID, iDashPositionIndex, fDashDurationTime, iDashAfterPositionIndex);
  ResetDashInfo();
  m_iDashPositionIndex = iDashPositionIndex;
  m_iDashAfterPositionIndex = iDashAfterPositionIndex;
  m_vecDashPosition = PositionOf(iDashPositionIndex);
  m_fDashDurationTime = fDashDurationTime;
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

void BattleCharacter::PushEnd(int StartPositionIndex, int PushEndPositionIndex, float PushEndDurationTime,
    int PushEndAttackerID, int Damage, const List<int>& BuffList) {
  Report<S2C_Battle_Zone_Character_PushEnd>(CharacterID, StartPositionIndex, PushEndPositionIndex, PushEndDurationTime);
  PushEndInfo& push = CharacterPushEndInfo;
  // An earlier push may still be running. Its destination cell must not stay reserved.
  GridManager::Instance().SetMoveReservationCharacterID(push.m_iPushEndPositionIndex, 0);
  push.ResetData();
  if (StartPositionIndex != -1) SetCharacterMove(StartPositionIndex);
  push.m_vecPushStartPosition = WorldPosition(object());
  push.m_iPushEndPositionIndex = PushEndPositionIndex;
  push.m_vecPushEndPosition = PositionOf(PushEndPositionIndex);
  push.m_fPushEndDurationTime = PushEndDurationTime;
  push.m_iPushEndAttackerID = PushEndAttackerID;
  push.m_iPushEndAfterDamage = Damage;
  push.SetApplyBuffList(BuffList);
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
    SetTakeSkillDamage(push.m_iPushEndAfterDamage, attacker, /*iSkillID=*/0, /*lag=*/0, CharacterDamageType::None,
        /*bIsCellSkill=*/false, UnchangedSP);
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
void BattleCharacter::PlayCellSkillEffect(int iCellIndex, int iSkillID) {
  if (!Live) return;
  Report<S2C_Battle_Zone_Character_Skill_Action_Cell>(CharacterID, iSkillID, iCellIndex);
}
