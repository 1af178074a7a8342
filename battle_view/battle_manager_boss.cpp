// The player's soul stone, and the boss of a maze. There is a soul stone with a platform at each end of the field. The
// boss stands on the enemy's platform (EnemySoulStoneObject). In the last round, it leaves the platform, and fights as
// a unit.
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/hud.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "engine/clamped_int.h"
#include "progression/mode_packets.h"
#include "ui/ui_manager.h"

void BattleManager::SetMySoulStoneObject(Ref<SoulStoneObject> soul_stone) {
  if (!soul_stone) return;
  MySoulStoneObject = soul_stone;
  // The position of the round's record depends on the soul stone.
  if (!IsTutorial() && !UI().IsSimulateMode && battleUI) battleUI->InitializeBattleRecordPrefab();
}

void BattleManager::SetBossMonsterInfo(int max_hp) {
  if (IsMaze()) BossMonsterHP = BossMonsterMaxHP = max_hp;
}

// Subtracts `lost_hp` from the boss's health. `is_round_result_update` is true if the boss loses health because the
// player has won a round. Such losses never reduce the boss's health below half of its maximum.
void BattleManager::UpdateBossMonsterHP(int lost_hp, bool is_round_result_update) {
  if (lost_hp == 0 || !IsMaze()) return;
  const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr;
  if (is_round_result_update && gauge) {
    if (gauge->IsBreakeState) return;
    if (ClampedDifference(BossMonsterHP, lost_hp) < gauge->HalfValue) lost_hp = BossMonsterHP - gauge->HalfValue;
  }
  BossMonsterHP = ClampedDifference(BossMonsterHP, lost_hp);
  if (battleUI) battleUI->RefreshBossHP(-lost_hp);
}

Ref<BattleCharacter> BattleManager::LivingBoss() const {
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->BossMonster && unit->Live) return unit;
  return nullptr;
}

// Called when the boss enters the field as a unit in the last round. Hides the boss on the platform. From now on, the
// gauge shows the unit's health.
void BattleManager::MoveBossToField() {
  if (EnemySoulStoneObject) EnemySoulStoneObject->SetInvisiblePlatformCharacter();
  const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr;
  if (!gauge) return;
  // After a draw, the last round is repeated with a new boss. If the old boss has died, EnableProcess is false, and the
  // gauge must be filled again.
  if (!gauge->EnableProcess) {
    BossMonsterHP = BossMonsterMaxHP;
    gauge->InitializeGauge(BossMonsterMaxHP);
  }
  gauge->RefreshBreakEffect(false);
  gauge->IsPlayBattle = true;
  if (const auto boss = LivingBoss()) UpdateBossMonsterHP(BossMonsterHP - boss->HP, false);
}

void BattleManager::ShowBossMonsterHUD() {
  const auto boss = IsMaze() ? LivingBoss() : nullptr;
  if (const Ref<HUD> bar = HUD::Of(boss)) bar->ShowCharacterHUD();
}

void BattleManager::SetBossMonsterDie() {
  if (IsMaze() && battleUI) battleUI->SetBossMonsterDie();
}

// Called only in mazes.
void BattleManager::OnUnitDeath(const BattleCharacter& unit) {
  if (unit.BossMonster) SetBossMonsterDie();
  if (unit.Enemy) NetworkVeltrane::SendMazeMonsterKill();
}
