#pragma once
#include "battle/managed_prefab.h"
#include "protocol/enums.h"

// Shows a trap on its cell, with an effect that depends on the trap's state.
class Trap : public ManagedPrefab {
 public:
  // Each state of the trap can have an effect. ...Path is the path of the effect's template, and ...Name is the name of
  // the effect's pool. If they are empty, the effect of the previous state stays.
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
