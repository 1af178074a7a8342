#include "account/user_quest_info.h"

#include <algorithm>

void UserQuestInfo::ResetData() {
  const DateTime reset_time = QuestInfoResetTime;  // the reset time is kept
  *this = {};
  QuestInfoResetTime = reset_time;
}

// A reward opens at the NextWaitTime of the previous one. The openTime of a reward that was not taken is in 1970, since
// the server sends 0.
void UserQuestInfo::RefreshDailyQuestStateInfo() {
  std::ranges::stable_sort(DailyQuestInfoList, {}, [](const auto& reward) { return reward->SlotID; });
  const DailyRewardInfoData* previous = nullptr;
  for (const auto& reward : DailyQuestInfoList) {
    const bool taken = reward->openTime.Year() > 1970;
    if (!previous || taken)
      reward->complete = taken;
    else
      reward->WaitTime = previous->NextWaitTime;
    previous = &*reward;
  }
}
