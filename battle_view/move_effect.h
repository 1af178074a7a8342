#pragma once
#include "battle/managed_prefab.h"

// An effect from a pool that can fly to a position along a curve.
class MoveEffect : public ManagedPrefab {
 public:
  int SoundID = 0;  // 0: none

  void PreLoad() override {}
  void SetActive(float t) override;
  void SetJump(Vector3 jumpPos, float fJumpDurationTime, Action<> callBack);
  void SetMoveAndJump(
      Vector3 MovePos, float MoveDuration, Vector3 JumpTarget, float JumpDurationTime, Action<> callBack);

 private:
  Routine Jump(Vector3 end, float duration, Action<> on_arrival);
  Routine MoveAndJump(Vector3 control, Vector3 end, float duration, Action<> on_arrival);
};
