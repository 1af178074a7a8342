#include "account/attendance_check_info.h"

void AttendanceCheckInfo::SetInfo(AttendanceCheckType type, int id, int index, bool can_receive) {
  AttendanceType = type;
  AttendanceID = id;
  RewardIndex = index;
  EnableRecvReward = can_receive;
  const auto row = TBL::ATTENDANCEDATA_TABLE::FindById(id);
  ShowOrder = row ? row->AttenUINumber : 0;
}

void AttendanceCheckInfo::AddRecvRewardItem(
    int item_id, int item_count, int count_over_reward_item_id, int count_over_reward_item_count) {
  if (item_id <= 0) return;
  RecvRewardItems.emplace_back(item_id, item_count)
      .AddCountOverRewardInfo(count_over_reward_item_id, count_over_reward_item_count);
}

void AttendanceCheckInfo::CompleteReward() {
  EnableRecvReward = false;
  RecvRewardItems.clear();
}
