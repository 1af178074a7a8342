// What a unit is told to do.
#include "battle/battle_character.h"
#include "battle/fight_record.h"
#include "battle/grid_manager.h"
#include "battle_view/hud.h"
#include "battle_view/platform_character.h"
#include "engine/figure.h"
#include "net/network_manager.h"
#include "tables/character_tables.h"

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

// ---- states ----

void BattleCharacter::Halt() {
  MovingPosition = WorldPosition(object());
  FindMovePosition = false, MovingDistance = 0;
}

void BattleCharacter::ChangeCharacterState(CharacterState CharState) {
  if (State == CharacterState::WIN) return;
  if (CharState != CharacterState::FOLLOW) GiveGoalBack();
  State = CharState;
  const Ref<ManagedPrefab> skill_effect = std::exchange(SkillEffect, nullptr);
  StopCellSkillEffect();
  if (State == CharacterState::DIE) {
    Live = false, Target = nullptr;
    LeaveGrid();
    if (CharacterHUD) CharacterHUD->SetShown(false);
  }
  const Entrance& entrance = EntranceOf(State);
  if (entrance.halts) Halt();
  if (renderer) renderer->dissolved = State == CharacterState::COMA ? 0.25f : 0.f;  // it is about to go
  if (CharacterAnimator) {
    for (const char* trigger : entrance.resets) CharacterAnimator->ResetTrigger(trigger);
    CharacterAnimator->SetTrigger(entrance.trigger);
    CorrectionAnimation();
  }
  if (State == CharacterState::DIE) EndSkillEffect(skill_effect);
}

// Whatever it occupied or was on its way to: others may go there.
void BattleCharacter::LeaveGrid() {
  if (!Fight::Instance().IsJudge()) return;
  for (Node& cell : GridManager::Instance().MapTileNodes) {
    if (cell.iMoveReservationCharacterID == CharacterID) cell.iMoveReservationCharacterID = 0;
    if (Fight::IsMaze() && cell.iLocatedCharacterID == CharacterID) cell.iLocatedCharacterID = 0;
  }
}

// A skill that had not begun to act ends with its caster.
void BattleCharacter::EndSkillEffect(Ref<ManagedPrefab> effect) {
  const float time = effect ? effect->GetEffectTime() : 0;
  const auto row = time != 0 ? TBL::CHARACTERCOMMONDATA_TABLE::FindById(CardID) : nullptr;
  if (!row) return;
  const float left = row->SkillActiveTime - row->SkillEffectActiveTime;
  if (left > 0 && left > time - row->SkillEffectActiveTime) effect->ReturnObj();
}

void BattleCharacter::AnimationReset() {
  if (CharacterAnimator)
    for (const char* trigger : {"IDLE", "FOLLOW", "ATTACK", "DIE", "SKILL"}) CharacterAnimator->ResetTrigger(trigger);
  SetOnSkill(false);
  SetPlaySkill(false);
}

void BattleCharacter::SetOnSkill(bool on) {
  onSkill = on;
  if (CharacterAnimator) CharacterAnimator->SetBool("OnSkill", on);
}

void BattleCharacter::CorrectionAnimation() {
  const bool blow =
      State == CharacterState::ATTACK || State == CharacterState::SPECIAL_ATTACK || State == CharacterState::SKILL;
  if (!blow || !std::exchange(correctionAnimation, false)) return;
  const float from = std::exchange(correctionAnimationTime, 0.f);
  const std::string trigger = EntranceOf(State).trigger;
  CharacterAnimator->ResetTrigger(trigger);
  const bool second = AttackSelectParameter && !CharacterAnimator->GetBool("ATTACK_FIRST");
  CharacterAnimator->Play(State != CharacterState::ATTACK ? trigger : second ? "ATTACK_2" : "ATTACK_1", from);
}

void BattleCharacter::ChangePlatformBossMonsterAnimation(PlatformCharacterAnimation ChangeAnimation) {
  if (ChangeAnimation == PlatformCharacterAnimation::Hit && CharacterAnimator) CharacterAnimator->SetTrigger("HIT");
}

// ---- where it stands ----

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
  if (!Live || onStun || MoveCellIndex < 0 || MoveCellIndex >= grid.MaxTileCount() || engine::Near(here, there)) return;
  Tell<S2C_Battle_Zone_Character_Move>(CharacterID, MoveCellIndex, CurrentGridIndex);
  GiveGoalBack();
  MovingPosition = there, MovingDistance = engine::Distance(here, there);
  FindMovePosition = true;
  TurnTo(there);
  ChangeCharacterState(CharacterState::FOLLOW);
}

// ---- whom it faces ----

void BattleCharacter::SetTarget(Ref<BattleCharacter> target, bool bImmediatelyRotation) {
  Target = target;
  if (!target) return;
  if (!bImmediatelyRotation) return TurnTo(WorldPosition(target->object()));
  if (turning_) turning_->Stop();
  engine::LookAt(object(), WorldPosition(target->object()));
}

void BattleCharacter::LookTarget() {
  if (Target && Target->Live) TurnTo(WorldPosition(Target->object()));
}

void BattleCharacter::TurnTo(const Vector3& point) {
  RotationPosition = point;
  if (!CharacterAnimator) return;  // nobody sees it
  if (turning_) turning_->Stop();
  turning_ = StartRoutine(Turn());
}

Routine BattleCharacter::Turn() {
  constexpr float Duration = 0.3f;
  const engine::Quaternion from = engine::WorldTurn(object()),
                           to = engine::Quaternion::Looking(RotationPosition - WorldPosition(object()));
  if (engine::Near(RotationPosition, WorldPosition(object()))) co_return;
  for (float elapsed = 0; elapsed < Duration;) {
    co_await NextFrame{};
    if (!Live || onStun) co_return;
    elapsed += engine::Clock::delta;
    engine::SetWorldTurn(object(), engine::Slerp(from, to, elapsed / Duration));
  }
}

// ---- what it does ----

void BattleCharacter::Strike(Ref<BattleCharacter> target, CharacterState blow) {
  correctionAnimation = false, correctionAnimationTime = 0;
  SetTarget(target, blow == CharacterState::SKILL);
  ChangeCharacterState(blow);
}

void BattleCharacter::SetAttack(Ref<BattleCharacter> TargetCharacter, float /*time*/) {
  if (!Live || onStun || !TargetCharacter || !TargetCharacter->Live) return;
  Tell<S2C_Battle_Zone_Character_Attack>(CharacterID, TargetCharacter->CharacterID, false, CurrentGridIndex);
  SetPosition(CurrentGridIndex);
  if (AttackSelectParameter)  // its two blows take turns
    CharacterAnimator->SetBool(
        "ATTACK_FIRST", State != CharacterState::ATTACK || !CharacterAnimator->GetBool("ATTACK_FIRST"));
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

void BattleCharacter::SetPlaySkill(bool bPlaySkill) {
  if (!Live || onStun) return;
  PlaySkill = bPlaySkill;
  if (!bPlaySkill && CharacterAnimator) CharacterAnimator->ResetTrigger("SKILL");
}

void BattleCharacter::SetSkillCancel(int iPositionIndex) {
  if (Live) SetPosition(iPositionIndex);
}

// ---- how it ends ----

void BattleCharacter::SetWinPose(int iPositionIndex) {
  ChangeCharacterState(CharacterState::WIN);
  SetPosition(iPositionIndex);
}

void BattleCharacter::SetDie(bool /*bIsSuicideBombing*/, int iSoulPoint, int UAID) {
  if (!Live) return;
  m_iDeadSoulPoint = iSoulPoint, m_SoulPointGetUAID = UAID;
  if (Fight::IsMaze()) {
    Fight& battle = Fight::Instance();
    if (BossMonster) battle.SetBossMonsterDie();
    Enemy ? battle.AddBlueTeamDeathCount() : battle.AddRedTeamDeathCount();
    if (Enemy) Network().SendMazeMonsterKill();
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
