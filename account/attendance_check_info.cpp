#include "account/attendance_check_info.h"

void AttendanceCheckInfo::SetInfo(AttendanceCheckType Type, int ID, int Index, bool EnableRecv) {
  AttendanceType = Type;
  AttendanceID = ID;
  RewardIndex = Index;
  EnableRecvReward = EnableRecv;
  const auto row = TBL::ATTENDANCEDATA_TABLE::FindById(ID);
  ShowOrder = row ? row->AttenUINumber : 0;
}

void AttendanceCheckInfo::AddRecvRewardItem(
    int ItemID, int ItemCount, int CountOverRewardItemID, int CountOverRewardItemCount) {
  if (ItemID <= 0) return;
  RecvRewardItems.emplace_back(ItemID, ItemCount)
      .AddCountOverRewardInfo(CountOverRewardItemID, CountOverRewardItemCount);
}

void AttendanceCheckInfo::CompleteReward() {
  EnableRecvReward = false;
  RecvRewardItems.clear();
}
