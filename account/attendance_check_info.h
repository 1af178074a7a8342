#pragma once
#include "account/user_item_info.h"
#include "tables/quest_tables.h"

// An attendance event of the player, with today's reward until it has been shown.
struct AttendanceCheckInfo {
  AttendanceCheckType AttendanceType{};
  int AttendanceID = 0;  // ATTENDANCEDATA id
  int RewardIndex = 0;   // index of today's reward, from 0
  bool EnableRecvReward = false;
  List<UserItemInfo> RecvRewardItems;
  int ShowOrder = 0;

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
