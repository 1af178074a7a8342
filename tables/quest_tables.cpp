#include "tables/quest_tables.h"

#include "tables/table_fields.h"

TABLE(QUESTDATA, QuestID, Class, QuestMode, QuestType, QuestTarget, QuestCount, RewardID, RewardAmount,
    QuestRewardPoint, QuestNameID, QuestInfoID)
TABLE(QUESTSLOTDATA, OpenQuestSlotID, QuestSlotPerClass)
TABLE(QUESTREFRESHDATA, QuestRefreshID, QuestRefreshType, QuestRefreshCount, ItemID, QuestRefreshCost)
TABLE(QUESTPACKCYCLEDATA, QuestPackCycleId, CyclePackID01, CyclePackID02, CyclePackID03, CyclePackID04, CyclePackID05,
    CyclePackID06, CyclePackID07, CyclePackID08, CyclePackID09, CyclePackID10, CyclePackID11, CyclePackID12)
TABLE(QUESTCARDPACKDATA, PackCycleId, QuestPoint, RewardID)
TABLE(DAILYREWARDDATA, DailyRewardID, Class, QuestSlot, RewardID, RewardAmount, DailyRewardTerm, DailyRewardRatio,
    QuestRewardPoint)
TABLE(ATTENDANCEDATA, AttenID, AttenType, AttenUINumber, EventStartDay, EventEndDay, AttenRewardID, PopupTitle,
    PopupText, PopupPrefab)
TABLE(ATTENDANCEREWARDDATA, AttenRewardID, ItemID, ItemAmount, ItemImage)
