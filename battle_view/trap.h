#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

// A trap on its cell. Each state of the trap has an effect, which replaces that of the state before.
class Trap : public ManagedPrefab {
 public:
  std::string WaitPath, EnablePath, ActivePath, ExpiredPath;  // paths of the effects' templates; empty: no effect
  std::string WaitName, EnableName, ActiveName, ExpiredName;  // names of their pools
  Ref<ManagedPrefab> CurrentEffect;

  void PreLoad() override;
  void ChangeState(BattleTrapStateType type);
  void WaitState() { Show(WaitName); }
  void EnableState() { Show(EnableName); }
  void ActiveState() { Show(ActiveName); }
  void ExpiredState() { Show(ExpiredName); }
  void ReturnObj() override;  // also returns the current effect to its pool

 private:
  void Show(const std::string& name);
};
