#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

// A trap on its cell. Each of its states has an effect, which replaces the last one.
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
  void ReturnObj() override;  // also returns its effect

 private:
  void Show(const std::string& name);
};
