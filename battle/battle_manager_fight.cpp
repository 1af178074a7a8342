// The fight that is decided here.
#include "battle/battle_character.h"
#include "battle/battle_manager.h"
#include "battle/grid_manager.h"

BattleResultType BattleManager::ProcessFight(float step) {
  const BattleResultType result = CheckBattleRoundResult();
  for (const Ref<BattleCharacter>& one : List<Ref<BattleCharacter>>(m_listCharacterInfo))
    engine::Guarded([&] { one->m_pkBattleAIProcess.UpdateBattleAIProcess(step, result); });  // the others fight on
  return result;
}

void BattleManager::ProcessPVEBattleAI() { ProcessFight(engine::Clock::delta); }

BattleResultType BattleManager::CheckBattleRoundResult() const {
  int red = 0, blue = 0;
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo)
    if (one->Live) ++(one->Enemy ? blue : red);
  const bool over = BattleRoundLimitTime > 0 && fBattlePlayTime >= BattleRoundLimitTime;
  if (red && blue && !over) return BattleResultType::None;
  return red == blue ? BattleResultType::Draw : red < blue ? BattleResultType::BlueWin : BattleResultType::RedWin;
}

AttackCheckType BattleManager::CheckAttackEnable(Ref<BattleCharacter> attacker, Ref<BattleCharacter> target) const {
  if (!target->IsEnableApplyBattleAction(true)) return AttackCheckType::AttackDisable;
  const GridManager& grid = GridManager::Instance();
  const auto reaches = [&](int cell) {
    return grid.CheckIncludeRange(attacker->CurrentGridIndex, cell, static_cast<int>(attacker->AttackRange));
  };
  if (reaches(target->CurrentGridIndex)) return AttackCheckType::AttackEnable;
  const bool comes = target->State == CharacterState::FOLLOW && reaches(grid.GetGridIndex(target->MovingPosition));
  return comes ? AttackCheckType::Wait : AttackCheckType::AttackDisable;
}

Ref<BattleCharacter> BattleManager::FindEnemyCharacter(Ref<BattleCharacter> Character) const {
  Ref<BattleCharacter> nearest;
  float least = INFINITY;
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo) {
    if (one->Enemy == Character->Enemy || !one->IsEnableApplyBattleAction(true)) continue;
    const float distance = engine::Distance(WorldPosition(one->object()), WorldPosition(Character->object()));
    if (distance < least) nearest = one, least = distance;
  }
  return nearest;
}
