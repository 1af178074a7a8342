// What a unit is told to do.
#include "battle/battle_character.h"
#include "battle/fight_record.h"
#include "battle/grid_manager.h"

using namespace NetworkVeltrane;

namespace {

// What a state does to the figure: a trigger, and those that would still lead elsewhere.
struct Entrance {
  const char* trigger = "";
  bool halts = false;
  std::vector<const char*> resets = {};
};
const Entrance& EntranceOf(CharacterState state) {
  static const Entrance all[] = {
      {"IDLE", true},
      {"FOLLOW"},
      {"ATTACK", true, {"IDLE", "FOLLOW", "JUMP", "SPECIAL_ATTACK"}},
      {"SPECIAL_ATTACK", true, {"IDLE", "FOLLOW", "JUMP", "ATTACK"}},
      {"SKILL", true, {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK"}},
      {"JUMP"},
      {"DIE", true, {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK", "SKILL"}},
      {"WIN", false, {"IDLE", "FOLLOW", "ATTACK", "JUMP", "SPECIAL_ATTACK", "SKILL"}},
      {"IDLE", true},
      {},
      {},
  };
  return all[static_cast<size_t>(state)];
}

}  // namespace

void BattleCharacter::Halt() {
  MovingPosition = WorldPosition(object());
  FindMovePosition = false, MovingDistance = 0;
}

void BattleCharacter::ChangeCharacterState(CharacterState CharState) {
  if (State == CharacterState::WIN) return;
  GridManager& grid = GridManager::Instance();
  // Whatever ends a walk gives its goal back: a cell that stays reserved blocks the others for good.
  if (FindMovePosition && CharState != CharacterState::FOLLOW && BattleManager::Instance().IsJudge())
    grid.SetMoveReservationCharacterID(grid.GetGridIndex(MovingPosition), 0);
  State = CharState;
  if (State == CharacterState::DIE) {
    Live = false, Target = nullptr;
    if (BattleManager::Instance().IsMaze()) grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, 0);
  }
  const Entrance& entrance = EntranceOf(State);
  if (entrance.halts) Halt();
  if (!CharacterAnimator) return;
  for (const char* trigger : entrance.resets) CharacterAnimator->ResetTrigger(trigger);
  CharacterAnimator->SetTrigger(entrance.trigger);
}

// ---- where it stands ----------------------------------------------------------------------

void BattleCharacter::SetCharacterMove(int iPositionIndex) {
  const Vector3 cell = GridManager::Instance().GetBattleZoneCellPosition(iPositionIndex);
  if (cell != Vector3()) SetWorldPosition(object(), cell);
}

void BattleCharacter::SetPosition(int positionIndex) {
  if (positionIndex == -1) return;
  CurrentGridIndex = positionIndex;
  SetCharacterMove(positionIndex);
}

void BattleCharacter::SetWait(int iCellIndex) {
  if (!Live) return;
  Tell<S2C_Battle_Zone_Character_Wait>(CharacterID, iCellIndex);
  ChangeCharacterState(CharacterState::IDLE);
  SetPosition(iCellIndex);
}

void BattleCharacter::SetMove(int MoveCellIndex) {
  const GridManager& grid = GridManager::Instance();
  const Vector3 here = WorldPosition(object()), there = grid.GetBattleZoneCellPosition(MoveCellIndex);
  if (!Live || MoveCellIndex < 0 || MoveCellIndex >= grid.MaxTileCount() || engine::Near(here, there)) return;
  Tell<S2C_Battle_Zone_Character_Move>(CharacterID, MoveCellIndex, CurrentGridIndex);
  MovingPosition = there, MovingDistance = engine::Distance(here, there);
  FindMovePosition = true;
  ChangeCharacterState(CharacterState::FOLLOW);
}

// ---- what it does -------------------------------------------------------------------------

void BattleCharacter::SetAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/) {
  if (!Live || !TargetCharacter || !TargetCharacter->Live) return;
  Tell<S2C_Battle_Zone_Character_Attack>(CharacterID, TargetCharacter->CharacterID, false, CurrentGridIndex);
  SetPosition(CurrentGridIndex);
  Target = TargetCharacter;
  ChangeCharacterState(CharacterState::ATTACK);
}

void BattleCharacter::SetWinPose(int iPositionIndex) {
  ChangeCharacterState(CharacterState::WIN);
  SetPosition(iPositionIndex);
}

void BattleCharacter::SetDie(bool /*bIsSuicideBombing*/, int iSoulPoint, int UAID) {
  if (!Live) return;
  m_iDeadSoulPoint = iSoulPoint, m_SoulPointGetUAID = UAID;
  ChangeCharacterState(CharacterState::DIE);
}

void BattleCharacter::CharacterBattleResultPose(int /*iPositionIndex*/, BattleResultPoseType ePoseType) {
  switch (ePoseType) {
    case BattleResultPoseType::Win: return SetWinPose(-1);
    case BattleResultPoseType::Draw: return SetWait(-1);
    case BattleResultPoseType::Lose: return Live ? ChangeCharacterState(CharacterState::DIE) : void();
    default: return;
  }
}
