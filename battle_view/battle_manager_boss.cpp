// The player's soul stone, and the boss who waits for a maze's last round.
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/hud.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "progression/mode_packets.h"
#include "ui/ui_manager.h"

void BattleManager::SetMySoulStoneObject(Ref<SoulStoneObject> TempObject) {
  if (!TempObject) return;
  MySoulStoneObject = TempObject;
  if (!IsTutorial() && !UI().IsSimulateMode && battleUI) battleUI->InitializeBattleRecordPrefab();
}

void BattleManager::SetBossMonsterInfo(int MaxHP) {
  if (IsMaze()) BossMonsterHP = BossMonsterMaxHP = MaxHP;
}

// Attacks on the stone take at most half of the boss's life: then only a fight can end him.
void BattleManager::UpdateBossMonsterHP(int ChangeHP, bool IsRoundResultUpdate) {
  if (ChangeHP == 0 || !IsMaze()) return;
  if (const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr; IsRoundResultUpdate && gauge) {
    if (gauge->IsBreakeState) return;
    if (BossMonsterHP - ChangeHP < gauge->HalfValue) ChangeHP = BossMonsterHP - gauge->HalfValue;
  }
  BossMonsterHP -= ChangeHP;
  if (battleUI) battleUI->RefreshBossHP(-ChangeHP);
}

Ref<BattleCharacter> BattleManager::LivingBoss() const {
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo)
    if (one->BossMonster && one->Live) return one;
  return nullptr;
}

// He leaves his platform for the field. What hurt him in a lost round is forgotten, so his gauge takes the life with
// which he comes.
void BattleManager::ShowBossMonsterEntry() {
  if (EnemySoulStoneObject) EnemySoulStoneObject->SetInvisiblePlatformCharacter();
  const Ref<StepGauge> gauge = battleUI ? battleUI->BossHPGauge : nullptr;
  if (!gauge) return;
  if (!gauge->EnableProcess)
    gauge->InitializeGauge(BossMonsterHP = BossMonsterMaxHP);  // he fell, and so did all others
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

void BattleManager::ShowFall(const BattleCharacter& unit) {
  if (unit.BossMonster) SetBossMonsterDie();
  if (unit.Enemy) NetworkVeltrane::SendMazeMonsterKill();
}
