#pragma once
#include "tables/table.h"

enum class E_SHORTCUT {
  None = 0,
  Shortcut_Lobby = 1,
  Shortcut_Maze = 2,
  Shortcut_Coop = 3,
  Shortcut_Deck = 4,
  Shortcut_SoulStone = 5,
  Shortcut_Emoticon = 6,
  Shortcut_Avatar = 7,
  Shortcut_Shop = 8,
  Shortcut_BonusShop = 9,
  Shortcut_Quest = 10,
  Shortcut_Profile = 11,
  Shortcut_Ranking = 12,
  Shortcut_Setting = 13,
  Shortcut_Setting_Account = 14,
  Shortcut_Class = 15,
  Shortcut_Event = 16,
  Shortcut_Season = 17,
  Shortcut_Mail = 18,
  Shortcut_History = 19
};

namespace TBL {

struct CHAPTERMISSIONDATA {
  int ChapterID = 0;
  List<int> MissionGroup;  // MISSIONDATA ids
  std::string ChapterTitleText;
};

struct MISSIONDATA {
  int MissionID = 0;
  List<int> SubMissionGroup;  // SUBMISSIONDATA ids
  int RewardItemID = 0, RewardItemAmount = 0;
  std::string MissionTitleText;
};

struct SUBMISSIONDATA {
  int SubMissionID = 0, MissionMode = 0, MissionType = 0, MissionTarget = 0;
  int MissionCount = 0;  // how often the player must do the task; if ShowGaugeBar is false, once is enough
  List<int> MissionCardID;
  int RewardItemID = 0, RewardItemAmount = 0;
  bool AddReward = false;  // whether the player gets AddRewardAmount jewels in addition to the reward item
  int AddRewardAmount = 0, AddRewardCountMax = 0, AddRewardIconPath = 0;
  bool StartIcon = false;  // whether the lobby marks the mission as new until it is completed
  bool ShowGaugeBar = false;
  E_SHORTCUT Shortcut{};
  std::string SubTitleText;
  std::string SubInfoText;     // STRINGTABLEDATA id; in the text, {0} stands for MissionCount
  std::string SubTipIconPath;  // picture of the character who explains the mission
  std::string SubTipText;
  std::string SubTipHelpImagePath;  // picture that the tip button opens; if empty, the button is hidden
};

struct INVITEFRIENDREWARDDATA {
  // 200 to 299: rewards for inviting friends. 400 to 499: rewards that the player gets when an invited friend reaches a
  // certain class.
  int InviteRewardID = 0;
  int InviteRewardGroup = 0, InviteRewardType = 0;
  List<int> RewardItemID;  // ITEMDATA ids; RewardItemAmount has one entry for each
  List<int> RewardItemAmount;
  std::string RewardTitleText;
};

using CHAPTERMISSIONDATA_TABLE = Table<CHAPTERMISSIONDATA, &CHAPTERMISSIONDATA::ChapterID>;
using MISSIONDATA_TABLE = Table<MISSIONDATA, &MISSIONDATA::MissionID>;
using SUBMISSIONDATA_TABLE = Table<SUBMISSIONDATA, &SUBMISSIONDATA::SubMissionID>;
using INVITEFRIENDREWARDDATA_TABLE = Table<INVITEFRIENDREWARDDATA, &INVITEFRIENDREWARDDATA::InviteRewardID>;

// How often the player must do the task of the sub-mission. MissionCount only tells this if ShowGaugeBar is true.
inline int MissionGoal(const SUBMISSIONDATA& sub_mission) {
  return sub_mission.ShowGaugeBar ? sub_mission.MissionCount : 1;
}

// The rewards for inviting the first friend, the second friend and so on, in this order.
List<Shared<const INVITEFRIENDREWARDDATA>> FriendRewards();
// The rewards that the player gets when an invited friend reaches a certain class.
List<Shared<const INVITEFRIENDREWARDDATA>> FriendClassRewards();

}  // namespace TBL
