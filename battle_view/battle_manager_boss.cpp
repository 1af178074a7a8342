// The player's soul stone, and a maze's boss. The boss stands on the other soul stone until it fights in the last
// round.
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/hud.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "engine/amount.h"
#include "progression/mode_packets.h"
#include "ui/ui_manager.h"

void BattleManager::SetMySoulStoneObject(Ref<SoulStoneObject> SoulStone) {
  if (!SoulStone) return;
  MySoulStoneObject = SoulStone;
  if (!IsTutorial() && !UI().IsSimulateMode && battleUI) battleUI->InitializeBattleRecordPrefab();
}

void BattleManager::SetBossMonsterInfo(int MaxHP) {
  if (IsMaze()) BossMonsterHP = BossMonsterMaxHP = MaxHP;
}

// Takes ChangeHP points from the boss's life. Attacks on the soul stone (IsRoundResultUpdate) take at most half of the
// boss's life: the rest must be taken in the fight of the last round.
void BattleManager::UpdateBossMonsterHP(int ChangeHP, bool IsRoundResultUpdate) {
  if (ChangeHP == 0 || !IsMaze()) return;
  const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr;
  if (IsRoundResultUpdate && gauge) {
    if (gauge->IsBreakeState) return;
    if (ClampedDifference(BossMonsterHP, ChangeHP) < gauge->HalfValue) ChangeHP = BossMonsterHP - gauge->HalfValue;
  }
  BossMonsterHP = ClampedDifference(BossMonsterHP, ChangeHP);
  if (battleUI) battleUI->RefreshBossHP(-ChangeHP);
}

Ref<BattleCharacter> BattleManager::LivingBoss() const {
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->BossMonster && unit->Live) return unit;
  return nullptr;
}

// Shows that the boss leaves its platform for the field. Sets the gauge to the life with which the boss starts to
// fight: if the player fights the last round again, the damage of the previous fight doesn't count.
void BattleManager::ShowBossMonsterEntry() {
  if (EnemySoulStoneObject) EnemySoulStoneObject->SetInvisiblePlatformCharacter();
  const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr;
  if (!gauge) return;
  if (!gauge->EnableProcess) {  // the boss died in the previous fight, but it was a draw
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

void BattleManager::ShowDeath(const BattleCharacter& unit) {
  if (unit.BossMonster) SetBossMonsterDie();
  if (unit.Enemy) NetworkVeltrane::SendMazeMonsterKill();
}
