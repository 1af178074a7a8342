#pragma once

// A step of the guide's mission.
struct SubMissionInfo {
  int subMissionID = 0, completeCount = 0;
  bool isGetReward = false;
  int MaxCount = 0;  // count at which the step is complete
  bool isComplete = false, isGaugeOn = false, isEffect = false;

  void CheckComplete() { isComplete = completeCount >= MaxCount; }
};
