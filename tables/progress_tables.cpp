#include "tables/progress_tables.h"

#include "tables/table_fields.h"

TABLE(SEASONDATA, SeasonID, StartDay, EndDay, ImagePath, RankingImagePath, NumberText, TitleText)
TABLE(SEASONPASSDATA, SeasonPassTier, SeasonPassPoint, SeasonPassOpenCash, BuyRewardID, BuyRewardAmount, FreeRewardID,
      FreeRewardAmount, RewardCheck, SeasonPassIcon, NextSeasonPassIcon)
TABLE(RANKINGFRAMEDATA, RankingID, RankingIcon, RankingFrame, RankingColor)
TABLE(RANKINGLOADINGDATA, RankingID, RankingGroupIcon, RankingStarCount, RankingText)
TABLE(CLASSDATA, ClassID, Trophy, StarCount, EffectBack, ClassString, ClassBackString, ClassTextString, ImagePath,
      ImagePathBack, ClassFrameImagePath, CoopRatingMin, CoopRatingMax, CoopRatingSearch, PVPRatingSearch,
      PVPAIMatching, CoopMatching, PVPAIBuffID)
TABLE(CLASSPOINTDATA, ClassPointID, ClassPoint)
TABLE(TROPHYCOLLECTREWARD, ID, Trophy, RewardID, RewardAmount, SeasonReward)
TABLE(ADDTROPHYDATA, ID, AddTrophyRate, AddTrophyCount)
TABLE(MASTERYDATA, ID, MasteryNo, MasteryMaxLevel, MasteryType, MasteryName, MasteryInfo, MasteryInfo_2, MasteryDesc_1,
      MasteryDesc_2, Precedent, ImagePath)
TABLE(MASTERYDETAILDATA, ID, MasteryNo, MasteryLevel, MasteryPoint, ApplyValue, ApplyAddValue)
TABLE(MASTERYREFRESHDATA, ID, ItemID, QuestRefreshCost)
TABLE(NOLLOLEVELDATA, ID, Exp, AccumulateExp, MasteryPoint, ImagePath)
