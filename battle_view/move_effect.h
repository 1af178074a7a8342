#pragma once
#include "battle/managed_prefab.h"

// An effect from a pool that can fly to a position along a curve.
class MoveEffect : public ManagedPrefab {
 public:
  int SoundID = 0;  // 0: none

  void PreLoad() override {}
  void SetActive(float t) override;
  void SetJump(Vector3 end, float duration, Action<> on_arrival);  // accelerates in the second half
  // Accelerates in the first half. `control` is the control point of the curve.
  void SetMoveAndJump(Vector3 control, float /*MoveDuration*/, Vector3 end, float duration, Action<> on_arrival);

 private:
  Routine Jump(Vector3 end, float duration, Action<> on_arrival);
  Routine MoveAndJump(Vector3 control, Vector3 end, float duration, Action<> on_arrival);
};
