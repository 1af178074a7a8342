#include "tables/mode_tables.h"

#include "tables/table_fields.h"

TABLE(MAZETHEMEDATA, MazeThemeID, MazeMapNameID, MazeID, ThemeBannerID, InfoTooltipID, BossImage, BossName,
    BossImageSmall, BossImageHud)
TABLE(MAZEMAPDATA, MazeID, Lv, MazeDifficulty, MazeLevelImage, MazeLevelImageOn, MazeLevelImageOff,
    MazeStageImageColorOn, MazeStageImageColorOff, MazeName, MazeComment, MazeBossID, MazeMobID, MazeMobID_End,
    MazeRewardID, MazeRecommendCardLvC, MazeRecommendCardLvR, MazeRecommendCardLvSR, MazeRecommendCardLvSSR, RewardID,
    CommonID, MaxRound, MazeImageOn, MazeImageOff, RoundDataID, BossHpbarQty)
TABLE(MAZEREWARDDATA, MazeRewardID, MazeDifficulty, MazeRound, RewardID, RewardAmount, MazeRewardPoint)
TABLE(MAZEROTATIONDATA, MazeRotationID, MazeThemeID)
TABLE(COOPTHEMEDATA, CoopThemeID, CoopNameID, CoopToolTipID, CoopBannerID, CoopMap_1, CoopMap_2, CoopMap_3)
TABLE(COOPMAPDATA, CoopMapID, CoopThemeID, MaxRound, RoundDataID)
TABLE(COOPREWARDDATA, ID, CoopThemeID, RewardRound, RewardID, ItemID, ItemCount)
TABLE(EVENTMODEDATA, EventModeID, ModeOnOff, ModeSlot, ModeType, StartDay, EndDay, PlayCount, MaxLevel, ImagePath,
    TitleText, PlusText)
TABLE(EVENTMODEAIDATA, EventAI_ID, EventData_ID, EventAI_Name, EventAI_Level, EventAI_Trophy, EventAI_AVTID,
    EventAI_Map, EventAI_RewardID, EventAI_RewardAmount, EventAIBuffID, EventAIBuffText, AI_DeckCard0, AI_DeckCardLv0,
    AI_DeckCard1, AI_DeckCardLv1, AI_DeckCard2, AI_DeckCardLv2, AI_DeckCard3, AI_DeckCardLv3, AI_DeckCard4,
    AI_DeckCardLv4, AI_DeckCard5, AI_DeckCardLv5, AI_DeckCard6, AI_DeckCardLv6, AI_DeckCard7, AI_DeckCardLv7)
TABLE(DEATHMATCHREWARDDATA, DeathMatchData_ID, EventData_ID, RewardID_0, RewardAmount_0, RewardID_1, RewardAmount_1)
TABLE(RANDOMDECKREWARDDATA, RandomRewardID, EventData_ID, RewardID, RewardAmount)

List<Shared<const TBL::EVENTMODEAIDATA>> TBL::LevelsOfEvent(int event_mode) {
  auto levels = EVENTMODEAIDATA_TABLE::Rows();
  std::erase_if(levels, [&](const auto& row) { return row->EventData_ID != event_mode; });
  return levels;
}

List<std::pair<int, int>> TBL::DeckOf(const EVENTMODEAIDATA& opponent) {
  return {{opponent.AI_DeckCard0, opponent.AI_DeckCardLv0}, {opponent.AI_DeckCard1, opponent.AI_DeckCardLv1},
      {opponent.AI_DeckCard2, opponent.AI_DeckCardLv2}, {opponent.AI_DeckCard3, opponent.AI_DeckCardLv3},
      {opponent.AI_DeckCard4, opponent.AI_DeckCardLv4}, {opponent.AI_DeckCard5, opponent.AI_DeckCardLv5},
      {opponent.AI_DeckCard6, opponent.AI_DeckCardLv6}, {opponent.AI_DeckCard7, opponent.AI_DeckCardLv7}};
}

Shared<const TBL::DEATHMATCHREWARDDATA> TBL::NextDeathMatchReward(int wins) {
  // The ids are the numbers of wins: 1, 2, 3 and so on. After the last row, its reward is repeated.
  const int row_count = static_cast<int>(DEATHMATCHREWARDDATA_TABLE::RowsRef().size());
  return DEATHMATCHREWARDDATA_TABLE::FindById(std::min(wins, row_count - 1) + 1);
}
