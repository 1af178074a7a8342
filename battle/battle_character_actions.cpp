// What a unit can be told to do: wait, walk, attack, shoot, die.
#include "battle/battle_character.h"
#include "battle/fight_record.h"
#include "battle/grid_manager.h"
#include "protocol/battle_character_generated.h"

using namespace NetworkVeltrane;

// ---- states ----

void BattleCharacter::Halt() {
  MovingPosition = WorldPosition(object());
  FindMovePosition = false;
  MovingDistance = 0;
}

// States that don't cancel the unit's movement.
static bool KeepsGoing(CharacterState state) {
  using enum CharacterState;
  return state == FOLLOW || state == JUMP || state == WIN || state == DRAGMOVE || state == NONE;
}

void BattleCharacter::ChangeCharacterState(CharacterState CharState) {
  if (State == CharacterState::WIN) return;
  if (CharState != CharacterState::FOLLOW) GiveGoalBack();
  State = CharState;
  if (State == CharacterState::DIE) {
    Live = false;
    Target = nullptr;
    LeaveGrid();
  }
  if (!KeepsGoing(State)) Halt();
}

// Frees the cells that the unit occupied or had reserved.
void BattleCharacter::LeaveGrid() {
  if (!Fight::Instance().IsJudge()) return;
  for (Node& cell : GridManager::Instance().MapTileNodes) {
    if (cell.iMoveReservationCharacterID == CharacterID) cell.iMoveReservationCharacterID = 0;
    if (Fight::IsMaze() && cell.iLocatedCharacterID == CharacterID) cell.iLocatedCharacterID = 0;
  }
}

// ---- position ----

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
  if (!Live || onStun || MoveCellIndex < 0 || MoveCellIndex >= grid.MaxTileCount() || engine::AlmostEqual(here, there))
    return;
  Tell<S2C_Battle_Zone_Character_Move>(CharacterID, MoveCellIndex, CurrentGridIndex);
  GiveGoalBack();
  MovingPosition = there;
  MovingDistance = engine::Distance(here, there);
  FindMovePosition = true;
  TurnTo(there);
  ChangeCharacterState(CharacterState::FOLLOW);
}

// ---- target and direction ----

void BattleCharacter::SetTarget(Ref<BattleCharacter> target, bool bImmediatelyRotation) {
  Target = target;
  if (!target) return;
  if (!bImmediatelyRotation) return TurnTo(WorldPosition(target->object()));
  Face(WorldPosition(target->object()));
}

void BattleCharacter::LookTarget() {
  if (Target && Target->Live) TurnTo(WorldPosition(Target->object()));
}

void BattleCharacter::TurnTo(const Vector3& point) { RotationPosition = point; }
void BattleCharacter::Face(const Vector3& point) { engine::LookAt(object(), point); }

// ---- attacks and skills ----

void BattleCharacter::Strike(Ref<BattleCharacter> target, CharacterState blow) {
  correctionAnimation = false;
  correctionAnimationTime = 0;
  SetTarget(target, blow == CharacterState::SKILL);
  ChangeCharacterState(blow);
}

void BattleCharacter::SetAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/) {
  if (!Live || onStun || !TargetCharacter || !TargetCharacter->Live) return;
  Tell<S2C_Battle_Zone_Character_Attack>(CharacterID, TargetCharacter->CharacterID, false, CurrentGridIndex);
  SetPosition(CurrentGridIndex);
  Strike(TargetCharacter, CharacterState::ATTACK);
}

void BattleCharacter::SetSpecialAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/) {
  if (!Live || onStun || !TargetCharacter || !TargetCharacter->Live) return;
  Tell<S2C_Battle_Zone_Character_Attack>(CharacterID, TargetCharacter->CharacterID, true, CurrentGridIndex);
  Strike(TargetCharacter, CharacterState::SPECIAL_ATTACK);
}

void BattleCharacter::SetSkillPlay(Ref<BattleCharacter> target, float /*time*/) {
  if (!Live || onStun) return;
  if (!target) return void(Target = nullptr);
  Tell<S2C_Battle_Zone_Character_SkillPlay>(CharacterID, target->CharacterID, CurrentGridIndex);
  Strike(target, CharacterState::SKILL);
}

void BattleCharacter::SetSkillCancel(int iPositionIndex) {
  if (Live) SetPosition(iPositionIndex);
}

// ---- shots ----

bool BattleCharacter::Shoots() const { return Live && !onStun && Target && Target->Live; }

static void TellShot(
    const BattleCharacter& unit, E_PROJECTTILETYPE type, int skill, int start, int target, bool special, float speed) {
  Tell<S2C_Battle_Zone_Shot_ProjectTile>(
      static_cast<int>(type), skill, unit.CharacterID, start, target, unit.CurrentGridIndex, special, speed);
}

void BattleCharacter::ShotProjecttile(float fSpeed, float time) {
  if (!Shoots()) return;
  TellShot(*this, E_PROJECTTILETYPE::Damage, 0, CharacterID, Target->CharacterID, false, fSpeed);
  ShowShot(CharacterState::ATTACK, fSpeed, time);
}

void BattleCharacter::ShotSpecialProjecttile(float fSpeed, float time) {
  if (!Shoots()) return;
  TellShot(*this, E_PROJECTTILETYPE::Damage, 0, CharacterID, Target->CharacterID, true, fSpeed);
  ShowShot(CharacterState::SPECIAL_ATTACK, fSpeed, time);
}

void BattleCharacter::ShotSkillProjecttile(float fSpeed, float fTime) {
  if (!Shoots()) return;
  const SkillInfo& skill = m_pkBattleAIProcess.m_BattleSkill;
  TellShot(*this, skill.m_eSkillProjectTileType, skill.m_iSkillID, CharacterID, Target->CharacterID, false, fSpeed);
  ShowShot(CharacterState::SKILL, fSpeed, fTime);
}

void BattleCharacter::ShotChainLightingProjectTile(int StartCharacterID, int EndCharacterID, float fSpeed, float time) {
  const Fight& fight = Fight::Instance();
  const Ref<BattleCharacter> start = fight.GetCharacter(StartCharacterID), end = fight.GetCharacter(EndCharacterID);
  if (!Live || onStun || !start || !start->Live || !end || !end->Live) return;
  TellShot(*this, E_PROJECTTILETYPE::Chain, 0, StartCharacterID, EndCharacterID, false, fSpeed);
  start->ShowChain(end, fSpeed, time);
}

// ---- death, and the end of the fight ----

void BattleCharacter::SetWinPose(int iPositionIndex) {
  ChangeCharacterState(CharacterState::WIN);
  SetPosition(iPositionIndex);
}

void BattleCharacter::SetDie(bool /*bIsSuicideBombing*/, int iSoulPoint, int UAID) {
  if (!Live) return;
  m_iDeadSoulPoint = iSoulPoint;
  m_SoulPointGetUAID = UAID;
  if (Fight::IsMaze()) {
    Fight& battle = Fight::Instance();
    battle.ShowFall(*this);
    if (Enemy) {
      battle.AddBlueTeamDeathCount();
    } else {
      battle.AddRedTeamDeathCount();
    }
  }
  ReleaseAllApplyBuff();
  ChangeCharacterState(CharacterState::DIE);
}

void BattleCharacter::CharacterBattleResultPose(int /*iPositionIndex*/, BattleResultPoseType ePoseType) {
  switch (ePoseType) {
    case BattleResultPoseType::Win: return SetWinPose(-1);
    case BattleResultPoseType::Draw: return SetWait(-1);
    case BattleResultPoseType::Lose:
      if (!Live) return;
      ReleaseAllApplyBuff();
      return ChangeCharacterState(CharacterState::DIE);
    default: return;
  }
}
