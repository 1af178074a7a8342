#include "account/user_quest_info.h"

#include <algorithm>

void UserQuestInfo::ResetData() {
  const DateTime reset_time = QuestInfoResetTime;  // the reset time is kept
  *this = {};
  QuestInfoResetTime = reset_time;
}

// The server sends 0 for a reward that was not taken, which is a date in 1970.
void UserQuestInfo::RefreshDailyQuestStateInfo() {
  std::ranges::stable_sort(DailyQuestInfoList, {}, [](const auto& reward) { return reward->SlotID; });
  const DailyRewardInfoData* before = nullptr;
  for (const auto& reward : DailyQuestInfoList) {
    const bool taken = reward->openTime.Year() > 1970;
    if (!before || taken)
      reward->complete = taken;
    else
      reward->WaitTime = before->NextWaitTime;
    before = &*reward;
  }
}
