#include "battle/battle_character.h"

#include "battle/battle_manager.h"
#include "battle/grid_manager.h"

COMPONENT(BattleCharacter, ManagedPrefab) { OPTIONAL(CharacterAnimator) }

void BattleCharacter::OnCreated() {}
void BattleCharacter::PreLoad() {}
float BattleCharacter::GetCharacterStatValue(CharacterStat eStat) const {
  return m_arrOriginStat[static_cast<size_t>(eStat)] + m_arrExtendStat[static_cast<size_t>(eStat)];
}
bool BattleCharacter::IsEnableApplyBattleAction(bool) const { return Live && State != CharacterState::COMA; }
bool BattleCharacter::IsSkillEffectOnState() const { return Live && State != CharacterState::WIN; }
Ref<SceneObject> BattleCharacter::GetParticleTargetPos(PARTICLE_TARGET_POS) const { return nullptr; }

void BattleCharacter::OnFrame() {
  if (InitBattleData && State == CharacterState::FOLLOW && FindMovePosition) Walk(engine::Clock::delta);
}

void BattleCharacter::Walk(float elapsed) {
  constexpr float Near = 0.2f;
  const Vector3 way = MovingPosition - WorldPosition(object());
  if (engine::Length(way) <= Near) return Arrive();
  const float speed = GetCharacterStatValue(CharacterStat::MoveSpeed);
  const float step = speed <= 1 ? speed : speed <= 3 ? 0.6f : speed <= 4 ? 0.5f : 0.4f;  // seconds a cell
  if (step <= 0) return;
  const float further = std::min(MovingDistance * elapsed / step, engine::Length(way));  // not past it in a long frame
  SetWorldPosition(object(), MovingPosition - way + engine::Normal(way) * further);
}

void BattleCharacter::Arrive() {
  SetWorldPosition(object(), MovingPosition);
  FindMovePosition = false, MovingDistance = 0;
  if (!BattleManager::Instance().IsJudge()) return;
  GridManager& grid = GridManager::Instance();
  grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, 0);
  CurrentGridIndex = grid.GetGridIndex(MovingPosition);
  grid.SetMoveReservationCharacterID(CurrentGridIndex, 0);
  grid.SetLocatedCharacterIDByIndex(CurrentGridIndex, CharacterID);
  m_pkBattleAIProcess.ProcessNextAction(engine::Clock::delta, !MovingPathList.empty());
}
