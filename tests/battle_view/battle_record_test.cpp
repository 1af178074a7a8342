#include "battle_view/battle_record_ui.h"
#include "battle_view/battle_result_info.h"
#include "battle_view/battle_result_popup.h"
#include "progression/quest_complete_info.h"
#include "tests/lobby/screens.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/item_icon.h"

using namespace tests;

namespace {

struct BattleRecordTest : Screens {};
struct BattleResultTest : Screens {};

TEST_F(BattleRecordTest, TheTimeSinceABattleIsShownInAtMostTwoUnits) {
  const struct {
    int seconds;
    const char* text;
  } cases[] = {{40, "40초"}, {12 * 60, "12분"}, {3 * 3600 + 20 * 60, "3시간 20분"},
      {2 * 86400 + 5 * 3600 + 60, "2일 5시간"}, {86400 + 1800, "1일"}, {-5, "0초"}};
  for (const auto& [seconds, text] : cases) EXPECT_EQ(BattleRecordItem::TimeSTR(TimeSpan::FromSeconds(seconds)), text);
}

TEST_F(BattleRecordTest, AShorterListHidesTheRowsThatItDoesNotNeed) {
  BattleRecordUI& page = Make<BattleRecordUI>("BattleRecordUI");
  const auto make_record = [](BattleZoneType zone, bool won) {
    const auto data = std::make_shared<BattleRecordInfoData>();
    data->BattleZoneType = zone;
    data->UserWin = won;
    data->UserDeckCardIDList = {1001000};
    data->MazeID = 101;
    return data;
  };
  page.SetBattleRecord({make_record(BattleZoneType::PVP_Matching, true),
      make_record(BattleZoneType::Coop_Matching, true), make_record(BattleZoneType::PVE, false)});
  // The results that the visible rows show: 승리 (victory) or 패배 (defeat). A + means that the row has the background
  // for a won battle.
  const auto results = [&] {
    std::string text;
    for (const auto& row : page.recordList)
      if (row->object().active()) text += *row->BattleResult->text + (row->WinBG->active() ? "+" : "") + ",";
    return text;
  };
  EXPECT_EQ(results(), "승리+,,패배,");  // the row of the co-op battle shows no result
  page.SetBattleRecord({make_record(BattleZoneType::PVE, true)});
  EXPECT_EQ(results(), "승리+,");
  EXPECT_FALSE(page.NoRecords->active());
  page.SetBattleRecord({});
  EXPECT_TRUE(page.NoRecords->active());
}

TEST_F(BattleRecordTest, TheReportWindowClosesBeforeThePage) {
  BattleRecordUI& page = Make<BattleRecordUI>("BattleRecordUI");
  page.OnClickReport();
  Run(0.3f);
  page.OnClickClose();
  EXPECT_FALSE(page.ReportPopup->active());
  EXPECT_TRUE(UI().PreviousScreen->shown()) << "a picture of the closed window must fade out";
  EXPECT_FALSE(page.IsLeaving());
  page.OnClickClose();
  EXPECT_TRUE(page.IsLeaving());
}

TEST_F(BattleResultTest, RewardsOfTheSameItemAreAddedUp) {
  BattlePVPResultInfo info;
  info.AddRewardItemInfo({{1, 100}, /*IsEventReward=*/false});
  info.AddRewardItemInfo({{2, 5}, /*IsEventReward=*/false});
  info.AddRewardItemInfo({{1, 50}, /*IsEventReward=*/true});
  ASSERT_EQ(info.RewardItemInfoList.size(), 2u);
  EXPECT_EQ(info.RewardItemInfoList[0].RewardItemInfo.ItemCount, 150);
  EXPECT_FALSE(info.RewardItemInfoList[0].IsEventReward);
}

TEST_F(BattleResultTest, TheResultHasRoomForEightRewards) {
  constexpr int Gold = 1, Jewels = 2;
  BattlePVPResultInfo info;
  for (const int item : {Gold, Jewels, 1001000, 1002000, 1003000, 1004000, 1005000, 1008000})
    info.AddRewardItemInfo({{item, 1}, false});
  const Ref result = BattleResultPopup::ShowBattleResultPopup(info, nullptr);
  Run(4);
  for (size_t i = 0; i < info.RewardItemInfoList.size(); ++i) {
    const Ref<ItemIcon> icon = result->IconList[i];
    const SceneObject* touched = engine::Input::TouchableAt(ScreenPosition(icon->object()));
    EXPECT_TRUE(touched && touched->GetInParent<ItemIcon>() == icon) << "nothing may cover icon " << i;
  }
}

TEST_F(BattleResultTest, IfAllPackSlotsAreFullOnlyPacksFromEventsAreReceived) {
  constexpr int Pouch = 9001000, Satchel = 9002000;
  for (int i = 0; i < UserInfoContents::MAX_CARDPACK_SLOTCOUNT; ++i) AddPack(Pouch);
  BattlePVPResultInfo info;
  info.AddRewardItemInfo({{Pouch, 1}, false});
  info.AddRewardItemInfo({{Satchel, 1}, /*IsEventReward=*/true});
  const Ref result = BattleResultPopup::ShowBattleResultPopup(info, nullptr);
  EXPECT_TRUE(result->IconList[0]->DisableRecvImage->object().active());
  EXPECT_FALSE(result->IconList[1]->DisableRecvImage->object().active());
}

TEST_F(BattleResultTest, QuestsAreShownOneAfterAnotherAndTheLastOneStaysVisible) {
  BattleResultPopup& result = Make<BattleResultPopup>("BattleResultPopup");
  // For each quest: slot, id, state and progress. The first quest is done at a progress of 3, the second at 2.
  result.CompleteQuestInfo = {{0, 1, QuestState::Doing, 2}, {1, 2, QuestState::Done, 2}};
  result.ShowQuestCompleteInfo();
  const auto count = [&] { return *result.CurrentQuestCompleteInfo->QuestCount->text; };
  Run(1);
  EXPECT_EQ(count(), "2/3");
  Run(2);
  EXPECT_EQ(count(), "2/2");
  Run(5);
  EXPECT_EQ(count(), "2/2");
  EXPECT_EQ(result.CurrentQuestCompleteInfo->TweenPositionEffect_Out->object().position->x, 0);
}

}  // namespace
