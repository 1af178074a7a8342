#pragma once
#include "core/date_time.h"

// One slot of the daily quests' rewards.
struct DailyRewardInfoData {
  bool complete = false;
  int SlotID = 0, ItemID = 0;
  DateTime openTime, NextWaitTime, WaitTime;
};
