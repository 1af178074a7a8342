#pragma once
#include "tables/table.h"

enum class AttendanceCheckType { None, Daily, Comeback, Event, FirstDaily };

namespace TBL {

struct QUESTDATA {
  int QuestID = 0, Class = 0, QuestMode = 0, QuestType = 0, QuestTarget = 0;
  int QuestCount = 0;  // how often the player must do the task, such as 3 for "Win 3 duels"
  int RewardID = 0, RewardAmount = 0, QuestRewardPoint = 0;
  std::string QuestNameID;
  std::string QuestInfoID;  // STRINGTABLEDATA id; in the text, {0} stands for QuestCount
};

struct QUESTSLOTDATA {
  int OpenQuestSlotID = 0;
  int QuestSlotPerClass = 0;  // lowest class of players that may open the slot
};

struct QUESTREFRESHDATA {
  int QuestRefreshID = 0, QuestRefreshType = 0, QuestRefreshCount = 0, ItemID = 0, QuestRefreshCost = 0;
};

struct QUESTPACKCYCLEDATA {
  int QuestPackCycleId = 0, CyclePackID01 = 0, CyclePackID02 = 0, CyclePackID03 = 0, CyclePackID04 = 0;
  int CyclePackID05 = 0, CyclePackID06 = 0, CyclePackID07 = 0, CyclePackID08 = 0, CyclePackID09 = 0;
  int CyclePackID10 = 0, CyclePackID11 = 0, CyclePackID12 = 0;
};

struct QUESTCARDPACKDATA {
  int PackCycleId = 0, QuestPoint = 0, RewardID = 0;
};

struct DAILYREWARDDATA {
  int DailyRewardID = 0, Class = 0, QuestSlot = 0, RewardID = 0, RewardAmount = 0, DailyRewardTerm = 0;
  float DailyRewardRatio = 0;
  int QuestRewardPoint = 0;
};

struct ATTENDANCEDATA {
  int AttenID = 0;
  AttendanceCheckType AttenType{};
  int AttenUINumber = 0;  // attendance boards are shown in the order of these numbers
  std::string EventStartDay, EventEndDay;
  List<int> AttenRewardID;  // ATTENDANCEREWARDDATA ids, one for each day
  std::string PopupTitle, PopupText, PopupPrefab;
};

struct ATTENDANCEREWARDDATA {
  int AttenRewardID = 0, ItemID = 0, ItemAmount = 0;
  std::string ItemImage;
};

using QUESTDATA_TABLE = Table<QUESTDATA, &QUESTDATA::QuestID>;
using QUESTSLOTDATA_TABLE = Table<QUESTSLOTDATA, &QUESTSLOTDATA::OpenQuestSlotID>;
using QUESTREFRESHDATA_TABLE = Table<QUESTREFRESHDATA, &QUESTREFRESHDATA::QuestRefreshID>;
using QUESTPACKCYCLEDATA_TABLE = Table<QUESTPACKCYCLEDATA, &QUESTPACKCYCLEDATA::QuestPackCycleId>;
using QUESTCARDPACKDATA_TABLE = Table<QUESTCARDPACKDATA, &QUESTCARDPACKDATA::PackCycleId>;
using DAILYREWARDDATA_TABLE = Table<DAILYREWARDDATA, &DAILYREWARDDATA::DailyRewardID>;
using ATTENDANCEDATA_TABLE = Table<ATTENDANCEDATA, &ATTENDANCEDATA::AttenID>;
using ATTENDANCEREWARDDATA_TABLE = Table<ATTENDANCEREWARDDATA, &ATTENDANCEREWARDDATA::AttenRewardID>;

// An attendance board has a reward for each day on which the player signs in. This is the state of one of these days.
enum class AttendanceDayState {
  Taken,  // the player has received the reward of this day
  Today,  // the player receives the reward of this day now
  Later   // the player has not reached this day yet
};
// `current_day` is the latest day that the player has reached. `receives_reward` is true until the player has received
// the reward of this day.
constexpr AttendanceDayState StateOfDay(int day, int current_day, bool receives_reward) {
  if (day == current_day) return receives_reward ? AttendanceDayState::Today : AttendanceDayState::Taken;
  return day < current_day ? AttendanceDayState::Taken : AttendanceDayState::Later;
}

}  // namespace TBL
