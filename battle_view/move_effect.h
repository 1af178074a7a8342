#pragma once
#include "battle/managed_prefab.h"

// A visual effect that can fly to a position along a curve. Not used at present.
class MoveEffect : public ManagedPrefab {
 public:
  int SoundID = 0;  // 0: none

  void PreLoad() override {}
  void SetActive(float t) override;  // plays the sound SoundID; `t` is ignored
  // Starts a flight to `end`. The effect accelerates in the second half of the flight.
  void SetJump(Vector3 end, float duration, Action<> on_arrival);
  // Starts a flight to `end`, on a curve that bends towards the point `control`. The effect accelerates in the first
  // half of the flight.
  void SetMoveAndJump(Vector3 control, float /*MoveDuration*/, Vector3 end, float duration, Action<> on_arrival);

 private:
  Routine Jump(Vector3 end, float duration, Action<> on_arrival);
  Routine MoveAndJump(Vector3 control, Vector3 end, float duration, Action<> on_arrival);
};
