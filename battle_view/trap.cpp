#include "battle_view/trap.h"

#include "battle/object_pool_manager.h"
#include "core/resource_manager.h"

COMPONENT(Trap, ManagedPrefab) {
  FIELDS(WaitPath, EnablePath, ActivePath, ExpiredPath, WaitName, EnableName, ActiveName, ExpiredName)
}

void Trap::PreLoad() {
  for (const auto& [path, name] : {std::pair(WaitPath, WaitName), std::pair(EnablePath, EnableName),
           std::pair(ActivePath, ActiveName), std::pair(ExpiredPath, ExpiredName)})
    if (!path.empty() && !name.empty())
      ObjectPoolManager::Instance().AddEffectPool(
          ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template), true);
}

void Trap::ChangeState(BattleTrapStateType type) {
  switch (type) {
    case BattleTrapStateType::Wait: WaitState(); break;
    case BattleTrapStateType::Enable: EnableState(); break;
    case BattleTrapStateType::Active: ActiveState(); break;
    case BattleTrapStateType::Expired: ExpiredState(); break;
    default: break;
  }
}

void Trap::ShowEffect(const std::string& name) {
  if (name.empty()) return;
  if (CurrentEffect) CurrentEffect->ReturnObj();
  CurrentEffect = ObjectPoolManager::Instance().GetEffectObj(name);
  if (!CurrentEffect) return;
  CurrentEffect->StopRoutines();  // stops the timer that would return the effect to its pool
  SetWorldPosition(CurrentEffect->object(), WorldPosition(object()));
}

void Trap::ReturnObj() {
  if (const Ref<ManagedPrefab> effect = std::exchange(CurrentEffect, nullptr)) effect->ReturnObj();
  ManagedPrefab::ReturnObj();
}
