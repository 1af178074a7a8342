#pragma once

// A step of a guide mission. These missions lead new players through the game's features.
struct SubMissionInfo {
  int subMissionID = 0, completeCount = 0;
  bool isGetReward = false;
  int MaxCount = 0;  // count at which the step is complete
  bool isComplete = false;
  bool isGaugeOn = false, isEffect = false;  // never read

  void CheckComplete() { isComplete = completeCount >= MaxCount; }
};
