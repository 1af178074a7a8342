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

// The table contains several kinds of rewards. Each kind has its own range of ids.
List<Shared<const TBL::INVITEFRIENDREWARDDATA>> RewardsWithIds(int first, int last) {
  auto rows = TBL::INVITEFRIENDREWARDDATA_TABLE::Rows();
  std::erase_if(rows, [&](const auto& row) { return row->InviteRewardID < first || row->InviteRewardID > last; });
  return rows;
}

}  // namespace

List<Shared<const TBL::INVITEFRIENDREWARDDATA>> TBL::FriendRewards() {
  auto rows = RewardsWithIds(200, 299);
  std::ranges::sort(rows, {}, [](const auto& row) { return row->InviteRewardID; });
  return rows;
}

List<Shared<const TBL::INVITEFRIENDREWARDDATA>> TBL::FriendClassRewards() { return RewardsWithIds(400, 499); }
