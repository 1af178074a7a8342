#pragma once
#include "account/user_item_info.h"
#include "tables/quest_tables.h"

// The player's progress on an attendance board: a page with one reward for each day on which the player signs in.
struct AttendanceCheckInfo {
  AttendanceCheckType AttendanceType{};
  int AttendanceID = 0;                // ATTENDANCEDATA id
  int RewardIndex = 0;                 // index of today's reward, from 0
  bool EnableRecvReward = false;       // whether today's reward must still be shown to the player
  List<UserItemInfo> RecvRewardItems;  // today's reward or, if the reward is a card pack, the pack's contents
  int ShowOrder = 0;                   // boards with lower numbers are shown first

  AttendanceCheckInfo() = default;
  AttendanceCheckInfo(AttendanceCheckType type, int id, int index, bool can_receive) {
    SetInfo(type, id, index, can_receive);
  }
  void ResetData() { *this = {}; }
  void SetInfo(AttendanceCheckType type, int id, int index, bool can_receive);
  void AddRecvRewardItem(
      int item_id, int item_count, int count_over_reward_item_id = 0, int count_over_reward_item_count = 0);
  void CompleteReward();
  bool IsEnableRecvReward() const { return EnableRecvReward && !RecvRewardItems.empty(); }
};
