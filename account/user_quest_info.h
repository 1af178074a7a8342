#pragma once
#include "account/quest_info_data.h"
#include "core/date_time.h"

// A daily reward. Each opens at a time that was set when the one before it was taken.
struct DailyRewardInfoData {
  bool complete = false;
  int SlotID = 0;
  int ItemID = 0;                                            // DAILYREWARDDATA
  DateTime openTime = {}, NextWaitTime = {}, WaitTime = {};  // taken; the next one opens; this one opens
};

// Daily rewards, quests, and the card pack for quest points.
struct UserQuestInfo {
  int QuestCardPackID = 0, QuestCardPackNeedPoint = 0;
  engine::List<engine::Shared<DailyRewardInfoData>> DailyQuestInfoList = {};  // by slot
  engine::List<engine::Shared<QuestInfoData>> QuestInfoList = {};
  int QuestAddCostItemID = 0, QuestAddCostItemCount = 0;
  int QuestChangeCostItemID = 0, QuestChangeCostItemCount = 0;
  DateTime QuestInfoResetTime = {};
  int QuestChangeCount = 0, QuestChangeMaxCount = 0, QuestAddCount = 0, QuestAddMaxCount = 0;  // used, and allowed
  bool InitializeInfo = false;                                                                 // the server has told

  void ResetData();
  void RefreshDailyQuestStateInfo();
};
