#pragma once

// The player's progress in a step of a guide mission. Guide missions lead new players through the game's features.
struct SubMissionInfo {
  int subMissionID = 0, completeCount = 0;
  bool isGetReward = false;
  int MaxCount = 0;  // count at which the step is complete
  bool isComplete = false;
  bool isGaugeOn = false, isEffect = false;  // not used

  void CheckComplete() { isComplete = completeCount >= MaxCount; }
};
