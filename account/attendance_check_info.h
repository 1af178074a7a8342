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
  AttendanceCheckInfo(AttendanceCheckType Type, int ID, int Index, bool EnableRecv) {
    SetInfo(Type, ID, Index, EnableRecv);
  }
  void ResetData() { *this = {}; }
  void SetInfo(AttendanceCheckType Type, int ID, int Index, bool EnableRecv);
  void AddRecvRewardItem(int ItemID, int ItemCount, int CountOverRewardItemID = 0, int CountOverRewardItemCount = 0);
  void CompleteReward();
  bool IsEnableRecvReward() const { return EnableRecvReward && !RecvRewardItems.empty(); }
};
