#include "account/user_quest_info.h"

#include <algorithm>

void UserQuestInfo::ResetData() {
  const DateTime kept_reset_time = QuestInfoResetTime;
  *this = {};
  QuestInfoResetTime = kept_reset_time;
}

// Sets `complete` for the rewards that the player has taken, and WaitTime for the others. The first reward is available
// at once. Any other reward becomes available at the NextWaitTime of the reward before it.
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
