#include "tables/mission_tables.h"

#include "tables/table_fields.h"

TABLE(CHAPTERMISSIONDATA, ChapterID, MissionGroup, ChapterTitleText)
TABLE(MISSIONDATA, MissionID, SubMissionGroup, RewardItemID, RewardItemAmount, MissionTitleText)
TABLE(SUBMISSIONDATA, SubMissionID, MissionMode, MissionType, MissionTarget, MissionCount, MissionCardID, RewardItemID,
    RewardItemAmount, AddReward, AddRewardAmount, AddRewardCountMax, AddRewardIconPath, StartIcon, ShowGaugeBar,
    Shortcut, SubTitleText, SubInfoText, SubTipIconPath, SubTipText, SubTipHelpImagePath)
TABLE(INVITEFRIENDREWARDDATA, InviteRewardID, InviteRewardGroup, InviteRewardType, RewardItemID, RewardItemAmount,
    RewardTitleText)

namespace {

// The rewards with the ids from hundred * 100 to hundred * 100 + 99.
List<Shared<const TBL::INVITEFRIENDREWARDDATA>> RewardsOfHundred(int hundred) {
  auto rows = TBL::INVITEFRIENDREWARDDATA_TABLE::Rows();
  std::erase_if(rows, [&](const auto& row) { return row->InviteRewardID / 100 != hundred; });
  return rows;
}

}  // namespace

List<Shared<const TBL::INVITEFRIENDREWARDDATA>> TBL::FriendRewards() {
  auto rows = RewardsOfHundred(2);
  std::ranges::sort(rows, {}, [](const auto& row) { return row->InviteRewardID; });
  return rows;
}

List<Shared<const TBL::INVITEFRIENDREWARDDATA>> TBL::FriendClassRewards() { return RewardsOfHundred(4); }
