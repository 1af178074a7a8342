#pragma once
#include "account/quest_info_data.h"
#include "core/date_time.h"

// A daily reward. Each one opens some time after the player has taken the previous one.
struct DailyRewardInfoData {
  bool complete = false;
  int SlotID = 0;
  int ItemID = 0;  // DAILYREWARDDATA id
  // When this reward was taken, when the next one opens, and when this one opens.
  DateTime openTime = {}, NextWaitTime = {}, WaitTime = {};
};

// Daily rewards, quests, and the card pack for quest points.
struct UserQuestInfo {
  int QuestCardPackID = 0, QuestCardPackNeedPoint = 0;
  engine::List<engine::Shared<DailyRewardInfoData>> DailyQuestInfoList = {};  // by slot
  engine::List<engine::Shared<QuestInfoData>> QuestInfoList = {};
  int QuestAddCostItemID = 0, QuestAddCostItemCount = 0;
  int QuestChangeCostItemID = 0, QuestChangeCostItemCount = 0;
  DateTime QuestInfoResetTime = {};
  // How many changes and additions of quests the player has used, and how many are allowed.
  int QuestChangeCount = 0, QuestChangeMaxCount = 0, QuestAddCount = 0, QuestAddMaxCount = 0;
  bool InitializeInfo = false;  // whether the server has sent the quests

  void ResetData();
  void RefreshDailyQuestStateInfo();
};
