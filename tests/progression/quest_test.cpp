// Tests of the page that shows quests and daily rewards.
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "protocol/quest_generated.h"
#include "shop/card_pack_open_popup.h"
#include "tables/text_tables.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;

struct QuestTest : tests::Screens {
  static QuestUI& page() { return *UI().questUI; }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().m_iQuestPoint = 40;
    const auto quest = [](int slot, int id, QuestState state, int count) {
      return Record<QuestInfo>(slot, id, state, count);
    };
    const auto daily_reward = [](int slot, int id, std::int64_t taken_at, std::int64_t next_opens_at) {
      return Record<DailyRewardInfo>(slot, id, taken_at, next_opens_at);
    };
    Receive<S2C_User_Quest_Data>(Record<UserQuestPack>({.NCardPackID = 9005000,
        .NNeedQuestPoint = 100,
        .StDailyRewardInfoList =
            std::vector{daily_reward(0, 1, Now - 60, Now - 1), daily_reward(1, 2, 0, 0), daily_reward(2, 4, 0, 0)},
        .StQuestInfoList = std::vector{quest(0, 1, QuestState::Doing, 2), quest(1, 2, QuestState::Done, 2),
            quest(2, 0, QuestState::Waiting, 0), quest(3, 0, QuestState::Lock, 0)},
        .TResetTime = Now + 7'500,
        .StChangeQuestCostInfo = Record<ItemInfo>(1, 0),
        .StAddQuestCostInfo = Record<ItemInfo>(2, 10),
        .NChangeQuestCountMax = 5,
        .NAddQuestCountMax = 2}));
    Open();
    UI().ShowQuestUI();
    tests::RunFrames(20, 0.05f);
  }
};

TEST_F(QuestTest, FinishedQuestsComeFirst) {
  std::vector<int> order;
  for (const auto& slot : page().QuestSlotList) order.push_back(slot->slotID);
  EXPECT_EQ(order, (std::vector{1, 0, 2, 3}));
  EXPECT_TRUE(page().QuestSlotList[0]->Icon->IsOpen);
  EXPECT_FALSE(page().QuestSlotList[1]->Icon->IsOpen);
  EXPECT_FALSE(page().QuestSlotList[0]->RefreshBtn->object().active()) << "a finished quest can't be exchanged";
  EXPECT_TRUE(page().QuestSlotList[1]->RefreshBtn->object().active());
}

TEST_F(QuestTest, ADailyRewardBecomesReadyByTheServersClock) {
  const auto& icons = page().DailyRewardIcon;
  EXPECT_TRUE(icons[0]->Cover->active());
  EXPECT_TRUE(icons[1]->IsOpen);
  EXPECT_FALSE(icons[2]->IsOpen);
  icons[2]->SetDailyRewardIcon(2, 4, Network().ServerClock().AddSeconds(90), false);
  EXPECT_EQ(*icons[2]->RewardText->text, "<color=#74C210>1분</color>");
  Run(92);
  EXPECT_TRUE(icons[2]->IsOpen);
}

TEST_F(QuestTest, AnEmptySlotShowsTheTimeUntilTheNextQuest) {
  QuestSlot& slot = *page().QuestSlotList[2];
  // "2 hours 5 minutes until a new quest", "59 minutes until a new quest", and "40 seconds until a new quest".
  const std::pair<double, const char*> cases[] = {
      {7'530, "새 퀘스트까지 2시간 5분"}, {3'590, "새 퀘스트까지 59분"}, {40.5, "새 퀘스트까지 40초"}};
  for (const auto& [seconds, text] : cases) {
    slot.SetQuestSlotData(Network().ServerClock().AddSeconds(seconds));
    EXPECT_EQ(*slot.CoverText->text, text);
  }
  User().UserQuestInfoData->QuestAddMaxCount = 3;
  for (const int taken_today : {2, 3}) {
    User().UserQuestInfoData->QuestAddCount = taken_today;
    slot.SetQuestSlotData(Network().ServerClock().AddSeconds(60));
    EXPECT_EQ(slot.AddHint->active(), taken_today < 3) << "the hint offers an extra quest";
  }
}

TEST_F(QuestTest, PointsCountUpUntilThePageCloses) {
  User().m_iQuestPoint = 55;
  page().QuestPointUpdate(15);
  Run(0.5f);
  EXPECT_GT(page().NowViewCount, 40);
  Run(1);
  EXPECT_EQ(*page().cardPackGageText->text, "55/100");
  page().QuestPointUpdate(15);
  page().OnClick_Close();
  Run(1);
  EXPECT_EQ(page().NowViewCount, 0) << "closing the page ends the counting";
}

TEST_F(QuestTest, ARefusedCardPackStaysOnOffer) {
  Receive<S2C_User_Quest_GetCardPack>({.NResult = 1});
  EXPECT_EQ(User().GetQuestCardPackID(), 9005000);
}

TEST_F(QuestTest, TheRewardIsRequestedFromTheSlotToWhichTheQuestHasMoved) {
  tests::FakeServer server;
  Connect(server);
  const Ref<QuestRewardIcon> icon = page().QuestSlotList[0]->Icon;
  std::swap(User().GetQuestInfoData(1)->QuestSlotID, User().GetQuestInfoData(3)->QuestSlotID);
  Tap(icon->object());
  ASSERT_TRUE(WaitUntil([&] { return server.Last().Id() == PacketId<C2S_User_Quest_GetQuestReward>; }));
  const Packet request = server.Last();
  EXPECT_EQ(request.Read<C2S_User_Quest_GetQuestReward>()->NSlot(), 3);
}

TEST_F(QuestTest, RewardsAreNotRequestedAgainBeforeTheAnswer) {
  tests::FakeServer server;
  Connect(server);
  User().m_iClass = 5;  // allows the player to unlock the last slot
  page().RefreshQuestUI();
  const auto press_all = [] {
    Tap(page().QuestSlotList[0]->Icon->object());
    Tap(page().DailyRewardIcon[1]->object());
    page().QuestSlotList[3]->OnClick();
    Run(1.5f);  // after this time, only the missing answers can block the next presses
  };
  const auto request_counts = [&] {
    return std::tuple(ReceivedRequests<C2S_User_Quest_GetQuestReward>(server).size(),
        ReceivedRequests<C2S_User_Quest_GetDailyReward>(server).size(),
        ReceivedRequests<C2S_User_Quest_UnlockSlot>(server).size());
  };
  press_all();
  press_all();
  EXPECT_EQ(request_counts(), std::tuple(1u, 1u, 1u));
  Receive<S2C_User_Quest_GetQuestReward>({.NResult = 4});
  CloseNotice();
  Receive<S2C_User_Quest_GetDailyReward>({.NResult = 4});
  Receive<S2C_User_Quest_UnlockSlot>(4, nullptr);
  CloseNotice();
  Run(1);
  press_all();
  EXPECT_EQ(request_counts(), std::tuple(2u, 2u, 2u)) << "after the refusals, the player can send the requests again";
  // The client also calls RefreshQuestUI after answers to other requests. This must not unblock the buttons.
  page().RefreshQuestUI();
  press_all();
  EXPECT_EQ(request_counts(), std::tuple(2u, 2u, 2u));
}

// Opening the card pack, exchanging a quest and buying a quest have a price. The server's answer contains the price for
// the next time. The player must not be able to pay again before this answer.
TEST_F(QuestTest, PaidActionsAreNotRequestedAgainBeforeTheAnswer) {
  tests::FakeServer server;
  Connect(server);
  User().m_iQuestPoint = 240;
  page().RefreshQuestUI();
  const auto press_all = [] {
    page().OnClickCardPack();
    // The slot at index 1 has a quest, which is exchanged. The slot at index 2 is empty, so a quest is bought for it.
    for (const size_t index : {1, 2}) {
      page().QuestSlotList[index]->OnClickRefresh();
      page().QuestSlotList[index]->OnClick();
      if (UI().questPopup->shown()) UI().questPopup->OnClick_OK();
      Run(1);
    }
  };
  const auto request_counts = [&] {
    return std::tuple(ReceivedRequests<C2S_User_Quest_GetCardPack>(server).size(),
        ReceivedRequests<C2S_User_Quest_ChangeQuest>(server).size(),
        ReceivedRequests<C2S_User_Quest_AddQuest>(server).size());
  };
  press_all();
  press_all();
  EXPECT_EQ(request_counts(), std::tuple(1u, 1u, 1u));
}

// The first press opens a popup, whose button for buying a quest appears right under the finger.
TEST_F(QuestTest, SeveralQuickPressesOnAnEmptySlotBuyNoQuest) {
  tests::FakeServer server;
  Connect(server);
  for (const Ref<QuestSlot>& slot : page().QuestSlotList)
    slot->SetQuestSlotData(Network().ServerClock().AddSeconds(60));
  page().QuestSlotList[0]->OnClick();
  Run(1);
  const Vector2 position = engine::Input::ScreenCenter(UI().questPopup.As<QuestPopup>()->OKBtnGoods->object());
  UI().questPopup->OnClick_Close();
  Run(1);
  for (int press = 0; press < 4; ++press) {
    engine::Input::Press(position);
    engine::Input::Release(position);
    Run(0.2f);
  }
  EXPECT_TRUE(UI().questPopup->shown());
  EXPECT_TRUE(ReceivedRequests<C2S_User_Quest_AddQuest>(server).empty());
}

TEST_F(QuestTest, TheShownCardPackOpensAndTheNextOneIsOffered) {
  User().m_iQuestPoint = 140;
  Receive<S2C_User_Quest_GetCardPack>(
      {.StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 50), Record<ItemInfo>(11, -100)},
          .NCardPackID = 9004000,
          .NNeedQuestPoint = 200});
  EXPECT_EQ(UI().cardPackOpenPopup->bag->name, "Gift");
  EXPECT_EQ(User().GetQuestCardPackID(), 9004000);
  EXPECT_EQ(User().m_iQuestPoint, 40);
  EXPECT_EQ(*page().cardPackGageText->text, "40/200");
}

TEST_F(QuestTest, TheGaugeShowsTheRemainingPointsIfACardPackIsTakenWhilePointsFlyToTheGauge) {
  User().m_iQuestPoint = 140;
  page().RefreshQuestUI();
  UI().PlayItemRewardActionEffect({static_cast<int>(UserItemType::QuestPoint), 15}, Vector3(), nullptr);
  Run(0.2f);
  Receive<S2C_User_Quest_GetCardPack>(
      {.StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 50), Record<ItemInfo>(11, -100)},
          .NCardPackID = 9005000,
          .NNeedQuestPoint = 100});
  Run(1);
  UI().cardPackOpenPopup->BoxOpenEnd();
  UI().cardPackOpenPopup->OnClickClose();
  Run(2);
  ASSERT_TRUE(page().shown());
  EXPECT_EQ(*page().cardPackGageText->text, "40/100");
  EXPECT_FALSE(page().BtnObj->active());
}

TEST_F(QuestTest, ARefusalShowsItsReason) {
  const struct {
    int result;
    const char* text;
  } cases[] = {{3, "Popup_QuestFailAdd_Info_2"}, {4, "Popup_QuestFailAdd_Info_3"}, {5, "Popup_QuestFailAdd_Info_4"}};
  for (const auto& [result, text] : cases) {
    Receive<S2C_User_Quest_AddQuest>({.NResult = result});
    EXPECT_EQ(Notice(), TBL::Text(text));
    CloseNotice();
    Run(1);
  }
  Receive<S2C_User_Quest_UnlockSlot>(7, nullptr);
  EXPECT_EQ(Notice(), TBL::Text("Fault_Request") + "\nOnRecvQuestUnlockSlot error result Num : 7");
}
