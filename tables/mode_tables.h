#pragma once
#include "tables/table.h"

enum class EventModeType { None = 0, AIEventMode = 100, DeathMatchMode = 200, RandomDeckMode = 300, MirrorMode = 400 };

namespace TBL {

struct MAZETHEMEDATA {
  int MazeThemeID = 0;  // a multiple of 100
  std::string MazeMapNameID;
  List<int> MazeID;  // MAZEMAPDATA ids, from the first maze to the last
  std::string ThemeBannerID, InfoTooltipID, BossImage, BossName, BossImageSmall, BossImageHud;
};

struct MAZEMAPDATA {
  int MazeID = 0;          // MazeThemeID + Lv
  int Lv = 0;              // number of the maze in its theme, from 1; players must clear the mazes in this order
  int MazeDifficulty = 0;  // difficulty of the maze; analytics counts 5 and more as hard
  std::string MazeLevelImage, MazeLevelImageOn, MazeLevelImageOff, MazeStageImageColorOn, MazeStageImageColorOff;
  std::string MazeName, MazeComment;
  int MazeBossID = 0;       // CardID; 0 if the maze has no boss
  List<int> MazeMobID;      // CardIDs shown on the maze page
  List<int> MazeMobID_End;  // CardIDs shown in battle records
  List<int> MazeRewardID;   // ITEMDATA ids of the rewards shown on the maze page
  int MazeRecommendCardLvC = 0, MazeRecommendCardLvR = 0, MazeRecommendCardLvSR = 0, MazeRecommendCardLvSSR = 0;
  int RewardID = 0;  // MAZEREWARDDATA id
  int CommonID = 0;  // BATTLEMAPCOMMONDATA id
  int MaxRound = 0;  // number of rounds; the boss appears in the last one
  std::string MazeImageOn, MazeImageOff;
  List<int> RoundDataID;  // BATTLEROUNDDATA ids, one for each round
  int BossHpbarQty = 0;
};

struct MAZEREWARDDATA {
  int MazeRewardID = 0, MazeDifficulty = 0, MazeRound = 0;
  int RewardID = 0;  // ITEMDATA id of a card pack
  int RewardAmount = 0, MazeRewardPoint = 0;
};

struct MAZEROTATIONDATA {
  int MazeRotationID = 0, MazeThemeID = 0;
};

struct COOPTHEMEDATA {
  int CoopThemeID = 0;
  std::string CoopNameID, CoopToolTipID, CoopBannerID;
  int CoopMap_1 = 0, CoopMap_2 = 0, CoopMap_3 = 0;
};

struct COOPMAPDATA {
  // These are the ids of two rows in BATTLEMAPCOMMONDATA, which must describe the same board. The client reads the
  // board from the row CoopMapID, and the name of the scene from the row CoopThemeID. The server reads the board from
  // the row CoopThemeID.
  int CoopMapID = 0, CoopThemeID = 0;
  int MaxRound = 0;
  List<int> RoundDataID;  // BATTLEROUNDDATA ids, one for each round
};

struct COOPREWARDDATA {
  int ID = 0, CoopThemeID = 0, RewardRound = 0, RewardID = 0, ItemID = 0, ItemCount = 0;
};

struct EVENTMODEDATA {
  int EventModeID = 0, ModeOnOff = 0;
  int ModeSlot = 0;  // position in the lobby
  EventModeType ModeType{};
  std::string StartDay, EndDay;
  int PlayCount = 0;  // number of tickets per day; 0 if the mode needs none
  int MaxLevel = 0;
  std::string ImagePath, TitleText, PlusText;
};

// A computer opponent for duels and co-op. It can also be a level of an event with the type AIEventMode. Then it has a
// reward for the first win.
struct EVENTMODEAIDATA {
  int EventAI_ID = 0;
  int EventData_ID = 0;      // EVENTMODEDATA id; 0 if the opponent is no level of an event
  std::string EventAI_Name;  // the name itself, not a STRINGTABLEDATA id
  int EventAI_Level = 0, EventAI_Trophy = 0, EventAI_AVTID = 0, EventAI_Map = 0;
  int EventAI_RewardID = 0;  // ITEMDATA id
  int EventAI_RewardAmount = 0;
  List<int> EventAIBuffID;  // BUFFDATA ids
  std::string EventAIBuffText;
  int AI_DeckCard0 = 0, AI_DeckCardLv0 = 0, AI_DeckCard1 = 0, AI_DeckCardLv1 = 0, AI_DeckCard2 = 0;
  int AI_DeckCardLv2 = 0, AI_DeckCard3 = 0, AI_DeckCardLv3 = 0, AI_DeckCard4 = 0, AI_DeckCardLv4 = 0;
  int AI_DeckCard5 = 0, AI_DeckCardLv5 = 0, AI_DeckCard6 = 0, AI_DeckCardLv6 = 0, AI_DeckCard7 = 0;
  int AI_DeckCardLv7 = 0;
};

struct DEATHMATCHREWARDDATA {
  int DeathMatchData_ID = 0;  // number of consecutive wins that earns this reward, from 1
  int EventData_ID = 0, RewardID_0 = 0, RewardAmount_0 = 0, RewardID_1 = 0, RewardAmount_1 = 0;
};

struct RANDOMDECKREWARDDATA {
  int RandomRewardID = 0, EventData_ID = 0;
  int RewardID = 0;  // ITEMDATA id
  int RewardAmount = 0;
};

using MAZETHEMEDATA_TABLE = Table<MAZETHEMEDATA, &MAZETHEMEDATA::MazeThemeID>;
using MAZEMAPDATA_TABLE = Table<MAZEMAPDATA, &MAZEMAPDATA::MazeID>;
using MAZEREWARDDATA_TABLE = Table<MAZEREWARDDATA, &MAZEREWARDDATA::MazeRewardID>;
using MAZEROTATIONDATA_TABLE = Table<MAZEROTATIONDATA, &MAZEROTATIONDATA::MazeRotationID>;
using COOPTHEMEDATA_TABLE = Table<COOPTHEMEDATA, &COOPTHEMEDATA::CoopThemeID>;
using COOPMAPDATA_TABLE = Table<COOPMAPDATA, &COOPMAPDATA::CoopMapID>;
using COOPREWARDDATA_TABLE = Table<COOPREWARDDATA, &COOPREWARDDATA::ID>;
using EVENTMODEDATA_TABLE = Table<EVENTMODEDATA, &EVENTMODEDATA::EventModeID>;
using EVENTMODEAIDATA_TABLE = Table<EVENTMODEAIDATA, &EVENTMODEAIDATA::EventAI_ID>;
using DEATHMATCHREWARDDATA_TABLE = Table<DEATHMATCHREWARDDATA, &DEATHMATCHREWARDDATA::DeathMatchData_ID>;
using RANDOMDECKREWARDDATA_TABLE = Table<RANDOMDECKREWARDDATA, &RANDOMDECKREWARDDATA::RandomRewardID>;

constexpr int MazeTheme(int maze) { return maze / 100 * 100; }  // the MazeThemeID of the maze's theme
inline Shared<const MAZETHEMEDATA> ThemeOfMaze(int maze) { return MAZETHEMEDATA_TABLE::FindById(MazeTheme(maze)); }

List<Shared<const EVENTMODEAIDATA>> LevelsOfEvent(int event_mode);  // `event_mode` is an EVENTMODEDATA id
List<std::pair<int, int>> DeckOf(const EVENTMODEAIDATA& opponent);  // the id and the level of each card
// Returns the reward for the next win after `wins` consecutive wins. If the table has no reward for so many wins,
// returns the last reward.
Shared<const DEATHMATCHREWARDDATA> NextDeathMatchReward(int wins);

}  // namespace TBL
