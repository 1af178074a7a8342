// The states of a unit, and the functions that let it wait, walk, attack, shoot and die.
#include "battle/battle_character.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"
#include "protocol/battle_character_generated.h"

using namespace NetworkVeltrane;

// ---- states ----

void BattleCharacter::ClearMovement() {
  MovingPosition = WorldPosition(object());
  FindMovePosition = false;
  MovingDistance = 0;
}

static bool KeepsMovement(CharacterState state) {
  using enum CharacterState;
  return state == FOLLOW || state == JUMP || state == WIN || state == DRAGMOVE || state == NONE;
}

void BattleCharacter::ChangeCharacterState(CharacterState character_state) {
  if (State == CharacterState::WIN) return;
  if (character_state != CharacterState::FOLLOW) ReleaseDestination();
  State = character_state;
  if (State == CharacterState::DIE) {
    Live = false;
    Target = nullptr;
    ReleaseCells();
  }
  if (!KeepsMovement(State)) ClearMovement();
}

void BattleCharacter::ReleaseCells() {
  if (!Fight::Instance().IsFightCalculatedHere()) return;
  for (Node& cell : GridManager::Instance().MapTileNodes) {
    if (cell.iMoveReservationCharacterID == CharacterID) cell.iMoveReservationCharacterID = 0;
    if (Fight::UsesPveRules() && cell.iLocatedCharacterID == CharacterID) cell.iLocatedCharacterID = 0;
  }
}

// ---- position ----

void BattleCharacter::SetCharacterMove(int position_index) {
  const Vector3 position = GridManager::Instance().GetBattleZoneCellPosition(position_index);
  if (position != Vector3()) SetWorldPosition(object(), position);
}

void BattleCharacter::SetPosition(int position_index) {
  if (position_index == -1) return;
  // If a client shows the server's events late, an earlier jump or drag may not have ended yet. Its end would move the
  // unit to another cell.
  if (jump_or_drag_ && !Fight::Instance().IsFightCalculatedHere()) jump_or_drag_->Stop();
  CurrentGridIndex = position_index;
  SetCharacterMove(position_index);
}

void BattleCharacter::SetWait(int cell_index) {
  if (!Live) return;
  Report<S2C_Battle_Zone_Character_Wait>(CharacterID, cell_index);
  ChangeCharacterState(CharacterState::IDLE);
  SetPosition(cell_index);
}

void BattleCharacter::SetMove(int move_cell_index) {
  const GridManager& grid = GridManager::Instance();
  const Vector3 start = WorldPosition(object()), end = grid.GetBattleZoneCellPosition(move_cell_index);
  if (!Live || onStun || move_cell_index < 0 || move_cell_index >= grid.MaxTileCount() ||
      engine::AlmostEqual(start, end))
    return;
  Report<S2C_Battle_Zone_Character_Move>(CharacterID, move_cell_index, CurrentGridIndex);
  ReleaseDestination();
  MovingPosition = end;
  MovingDistance = engine::Distance(start, end);
  FindMovePosition = true;
  TurnTo(end);
  ChangeCharacterState(CharacterState::FOLLOW);
}

// ---- target and direction ----

void BattleCharacter::SetTarget(Ref<BattleCharacter> target, bool rotate_immediately) {
  Target = target;
  if (!target) return;
  if (rotate_immediately) {
    Face(WorldPosition(target->object()));
  } else {
    TurnTo(WorldPosition(target->object()));
  }
}

void BattleCharacter::LookTarget() {
  if (Target && Target->Live) TurnTo(WorldPosition(Target->object()));
}

void BattleCharacter::TurnTo(const Vector3& point) { RotationPosition = point; }
void BattleCharacter::Face(const Vector3& point) { engine::LookAt(object(), point); }

// ---- attacks and skills ----

void BattleCharacter::StartAttack(Ref<BattleCharacter> target, CharacterState attack_state) {
  correctionAnimation = false;
  correctionAnimationTime = 0;
  SetTarget(target, attack_state == CharacterState::SKILL);
  ChangeCharacterState(attack_state);
}

void BattleCharacter::SetAttack(Ref<BattleCharacter> target_character, float /*time*/) {
  if (!Live || onStun || !target_character || !target_character->Live) return;
  Report<S2C_Battle_Zone_Character_Attack>(CharacterID, target_character->CharacterID, false, CurrentGridIndex);
  SetPosition(CurrentGridIndex);  // moves the unit to the centre of its cell, since a walk can end beside it
  StartAttack(target_character, CharacterState::ATTACK);
}

void BattleCharacter::SetSpecialAttack(Ref<BattleCharacter> target_character, float /*time*/) {
  if (!Live || onStun || !target_character || !target_character->Live) return;
  Report<S2C_Battle_Zone_Character_Attack>(CharacterID, target_character->CharacterID, true, CurrentGridIndex);
  StartAttack(target_character, CharacterState::SPECIAL_ATTACK);
}

void BattleCharacter::SetSkillPlay(Ref<BattleCharacter> target, float /*time*/) {
  if (!Live || onStun) return;
  if (!target) {
    Target = nullptr;
    return;
  }
  Report<S2C_Battle_Zone_Character_SkillPlay>(CharacterID, target->CharacterID, CurrentGridIndex);
  StartAttack(target, CharacterState::SKILL);
}

void BattleCharacter::SetSkillCancel(int position_index) {
  if (Live) SetPosition(position_index);
}

// ---- shots ----

bool BattleCharacter::CanShoot() const { return Live && !onStun && Target && Target->Live; }

namespace {

struct ShotReport {
  E_PROJECTTILETYPE type = E_PROJECTTILETYPE::Damage;
  int skill_id = 0;  // 0: the shot does not belong to a skill
  int start_id = 0, target_id = 0;
  bool is_special_attack = false;
  float speed = 0;
};

void ReportShot(const BattleCharacter& shooter, const ShotReport& shot) {
  Report<S2C_Battle_Zone_Shot_ProjectTile>({.ProjectTileType = static_cast<int>(shot.type),
      .SkillID = shot.skill_id,
      .AttackCharID = shooter.CharacterID,
      .StartCharID = shot.start_id,
      .TargetCharID = shot.target_id,
      .PositionIndex = shooter.CurrentGridIndex,
      .SpecialAttack = shot.is_special_attack,
      .Speed = shot.speed});
}

}  // namespace

void BattleCharacter::ShotProjecttile(float speed, float lag) {
  if (!CanShoot()) return;
  ReportShot(*this, {.start_id = CharacterID, .target_id = Target->CharacterID, .speed = speed});
  ShowShot(CharacterState::ATTACK, speed, lag);
}

void BattleCharacter::ShotSpecialProjecttile(float speed, float lag) {
  if (!CanShoot()) return;
  ReportShot(
      *this, {.start_id = CharacterID, .target_id = Target->CharacterID, .is_special_attack = true, .speed = speed});
  ShowShot(CharacterState::SPECIAL_ATTACK, speed, lag);
}

void BattleCharacter::ShotSkillProjecttile(float speed, float lag) {
  if (!CanShoot()) return;
  const SkillInfo& skill = m_pkBattleAIProcess.m_BattleSkill;
  ReportShot(*this, {.type = skill.m_eSkillProjectTileType,
                        .skill_id = skill.m_iSkillID,
                        .start_id = CharacterID,
                        .target_id = Target->CharacterID,
                        .speed = speed});
  ShowShot(CharacterState::SKILL, speed, lag);
}

void BattleCharacter::ShotChainLightingProjectTile(
    int start_character_id, int end_character_id, float speed, float lag) {
  const Fight& fight = Fight::Instance();
  const Ref<BattleCharacter> start = fight.GetCharacter(start_character_id), end = fight.GetCharacter(end_character_id);
  if (!Live || onStun || !start || !start->Live || !end || !end->Live) return;
  ReportShot(*this, {.type = E_PROJECTTILETYPE::Chain,
                        .start_id = start_character_id,
                        .target_id = end_character_id,
                        .speed = speed});
  start->ShowChain(end, speed, lag);
}

// ---- death, and the end of the fight ----

void BattleCharacter::SetWinPose(int position_index) {
  ChangeCharacterState(CharacterState::WIN);
  SetPosition(position_index);
}

void BattleCharacter::SetDie(bool /*is_suicide_bombing*/, int soul_point, int uaid) {
  if (!Live) return;
  m_iDeadSoulPoint = soul_point;
  m_SoulPointGetUAID = uaid;
  if (Fight::UsesPveRules()) {
    Fight& battle = Fight::Instance();
    battle.OnUnitDeath(*this);
    if (Enemy) {
      battle.AddBlueTeamDeathCount();
    } else {
      battle.AddRedTeamDeathCount();
    }
  }
  ReleaseAllApplyBuff();
  ChangeCharacterState(CharacterState::DIE);
}

void BattleCharacter::CharacterBattleResultPose(int /*position_index*/, BattleResultPoseType pose_type) {
  // The unit stays where it is, because SetWinPose and SetWait ignore the position -1.
  switch (pose_type) {
    case BattleResultPoseType::Win: SetWinPose(-1); break;
    case BattleResultPoseType::Draw: SetWait(-1); break;
    case BattleResultPoseType::Lose:
      if (!Live) return;
      ReleaseAllApplyBuff();
      ChangeCharacterState(CharacterState::DIE);
      break;
    default: break;
  }
}
