#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

// Shows a trap on its cell, with an effect that depends on the trap's state.
class Trap : public ManagedPrefab {
 public:
  // The visual effect for each state of the trap: the path of its template, and the name of the object pool from which
  // it comes. If a state has no effect, the effect of the previous state stays visible.
  std::string WaitPath, EnablePath, ActivePath, ExpiredPath;
  std::string WaitName, EnableName, ActiveName, ExpiredName;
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
