#pragma once
#include "battle/managed_prefab.h"

// An effect from a pool that can fly to a position along a curve. Not used at present.
class MoveEffect : public ManagedPrefab {
 public:
  int SoundID = 0;  // 0: none

  void PreLoad() override {}
  void SetActive(float t) override;  // plays the sound
  // Starts a flight to `end` that accelerates in its second half.
  void SetJump(Vector3 end, float duration, Action<> on_arrival);
  // Starts a flight to `end` that accelerates in its first half. Its curve bends towards the point `control`.
  void SetMoveAndJump(Vector3 control, float /*MoveDuration*/, Vector3 end, float duration, Action<> on_arrival);

 private:
  Routine Jump(Vector3 end, float duration, Action<> on_arrival);
  Routine MoveAndJump(Vector3 control, Vector3 end, float duration, Action<> on_arrival);
};
