#pragma once
#include "account/quest_info_data.h"
#include "core/date_time.h"

// One of the daily rewards, which the player takes one after the other, with a waiting time in between.
struct DailyRewardInfoData {
  bool complete = false;  // whether the player has taken the reward
  int SlotID = 0;
  int ItemID = 0;              // DAILYREWARDDATA id
  DateTime openTime = {};      // when the player took this reward
  DateTime NextWaitTime = {};  // earliest time at which the player can take the next reward
  DateTime WaitTime = {};      // earliest time at which the player can take this reward
};

// The player's quests and daily rewards, and the card pack that the player can buy with quest points.
struct UserQuestInfo {
  int QuestCardPackID = 0, QuestCardPackNeedPoint = 0;
  engine::List<engine::Shared<DailyRewardInfoData>> DailyQuestInfoList = {};  // sorted by SlotID
  engine::List<engine::Shared<QuestInfoData>> QuestInfoList = {};
  int QuestAddCostItemID = 0, QuestAddCostItemCount = 0;
  int QuestChangeCostItemID = 0, QuestChangeCostItemCount = 0;
  DateTime QuestInfoResetTime = {};
  int QuestChangeCount = 0;     // how many quests the player has exchanged for others today
  int QuestChangeMaxCount = 0;  // how many quests the player may exchange each day
  int QuestAddCount = 0;        // how many quests the player has added today
  int QuestAddMaxCount = 0;     // how many quests the player may add each day
  bool InitializeInfo = false;  // whether the server has sent the quests

  void ResetData();  // resets all members except QuestInfoResetTime
  void RefreshDailyQuestStateInfo();
};
