#include "account/user_quest_info.h"

#include <algorithm>

void UserQuestInfo::ResetData() {
  const DateTime kept_reset_time = QuestInfoResetTime;
  *this = {};
  QuestInfoResetTime = kept_reset_time;
}

// Sorts the daily rewards by slot, and updates their `complete` and WaitTime. The player can take the first reward at
// once. The WaitTime of every other reward is the NextWaitTime of the previous reward.
void UserQuestInfo::RefreshDailyQuestStateInfo() {
  std::ranges::stable_sort(DailyQuestInfoList, {}, [](const auto& reward) { return reward->SlotID; });
  const DailyRewardInfoData* previous = nullptr;
  for (const auto& reward : DailyQuestInfoList) {
    const bool taken = reward->openTime.Year() > 1970;  // if not taken, openTime is the Unix time 0, in 1970
    if (!previous || taken)
      reward->complete = taken;
    else
      reward->WaitTime = previous->NextWaitTime;
    previous = &*reward;
  }
}
