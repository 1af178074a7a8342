#pragma once
#include <map>

#include "account/quest_info_data.h"
#include "account/user_item_info.h"
#include "core/date_time.h"
#include "engine/object.h"

// The result of a maze or of a co-op battle, for BattleResultPopup.
struct BattleMazeResultInfo {
  bool Win = false;
  TimeSpan timesapn;  // duration of the battle
  int UseCardCount = 0;
  int COOP_CurrentPlayRound = 0;
  bool COOP_IsClear = false;
  engine::List<UserItemInfo> itemInfoList;
  std::map<int, QuestInfoData> QuestCompleteInfoList;  // by quest id
  int PerfectCount = 0;                                // number of rounds that the player won with all five units alive
};

struct BattleResultRewardItemInfo {
  UserItemInfo RewardItemInfo;
  bool IsEventReward = false;
};

// The result of a duel.
struct BattlePVPResultInfo {
  bool Win = false;
  std::string EnemyNicName, EnemyGuildName;  // set, but not used at present
  engine::List<BattleResultRewardItemInfo> RewardItemInfoList;
  std::map<int, QuestInfoData> QuestCompleteInfoList;
  int PerfectCount = 0;

  // Adds the item to RewardItemInfoList. If the list already has an entry for it, only adds the counts to this entry.
  void AddRewardItemInfo(const BattleResultRewardItemInfo& reward_item);
};
