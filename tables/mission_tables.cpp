#include "tables/mission_tables.h"

#include "tables/table_fields.h"

TABLE(CHAPTERMISSIONDATA, ChapterID, MissionGroup, ChapterTitleText)
TABLE(MISSIONDATA, MissionID, SubMissionGroup, RewardItemID, RewardItemAmount, MissionTitleText)
TABLE(SUBMISSIONDATA, SubMissionID, MissionMode, MissionType, MissionTarget, MissionCount, MissionCardID, RewardItemID,
      RewardItemAmount, AddReward, AddRewardAmount, AddRewardCountMax, AddRewardIconPath, StartIcon, ShowGaugeBar,
      Shortcut, SubTitleText, SubInfoText, SubTipIconPath, SubTipText, SubTipHelpImagePath)
TABLE(INVITEFRIENDREWARDDATA, InviteRewardID, InviteRewardGroup, InviteRewardType, RewardItemID, RewardItemAmount,
      RewardTitleText)
