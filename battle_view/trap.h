#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

// A trap on its cell. Each state of the trap has an effect, which replaces the effect of the previous state.
class Trap : public ManagedPrefab {
 public:
  std::string WaitPath, EnablePath, ActivePath, ExpiredPath;  // paths of the effects' templates; empty: no effect
  std::string WaitName, EnableName, ActiveName, ExpiredName;  // names of their pools
  Ref<ManagedPrefab> CurrentEffect;

  void PreLoad() override;
  void ChangeState(BattleTrapStateType type);
  void WaitState() { ShowEffect(WaitName); }
  void EnableState() { ShowEffect(EnableName); }
  void ActiveState() { ShowEffect(ActiveName); }
  void ExpiredState() { ShowEffect(ExpiredName); }
  void ReturnObj() override;  // also returns the current effect to its pool

 private:
  void ShowEffect(const std::string& name);
};
