#include "account/season_pass_reward_info.h"
#include "engine/device.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/reward_ui.h"
#include "progression/season_pass_item.h"
#include "progression/season_pass_ui.h"
#include "progression/season_pass_unlock_popups.h"
#include "protocol/account_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "shop/card_pack_open_popup.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/progress_tables.h"
#include "tests/lobby/screens.h"
#include "ui/display_car_pack_card.h"
#include "ui/item_icon.h"

using namespace NetworkVeltrane;

struct SeasonPassTest : tests::Screens {
  tests::FakeServer server;

  static SeasonPassUI& page() { return *UI().seasonPassUI; }
  static SeasonPassItem& tier(size_t number) { return *page().itemList[number]; }

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Connect(server);
    User().CurSeasonID = 1;
    User().SeasonEndTime = Network().ServerClock().AddSeconds(3'600);
    User().m_curSeasonPassTier = 2;
    User().m_iRoyalPass = 20;
    Open();
  }
  void Enter() {
    UI().SetSeasonPassUI();
    Run(0.2f);
  }
};

TEST_F(SeasonPassTest, ATierShowsWhichRewardsAreReady) {
  User().SeasonPassRewardInfoList = {std::make_shared<SeasonPassRewardInfo>(1, true, true)};
  enum class State { Locked, Ready, Taken };
  using enum State;
  const struct {
    bool has_pass;
    size_t tier;
    State pass_reward, free_reward;
  } cases[] = {{false, 0, Locked, Ready}, {false, 1, Locked, Taken}, {false, 3, Locked, Locked},
      {true, 0, Ready, Ready}, {true, 1, Taken, Taken}, {true, 3, Locked, Locked}};
  for (const auto& expected : cases) {
    SCOPED_TRACE(testing::Message() << expected.has_pass << " " << expected.tier);
    User().m_bSeasonPass = expected.has_pass;
    Enter();
    const SeasonPassItem& row = tier(expected.tier);
    EXPECT_EQ(row.LockIcon->object().active(), expected.pass_reward == Locked);
    EXPECT_EQ(row.ReceiveObj->active(), expected.pass_reward == Ready);
    EXPECT_EQ(row.ReceiveComplete->active(), expected.pass_reward == Taken);
    EXPECT_EQ(row.FreeReceiveObj->active(), expected.free_reward == Ready);
    EXPECT_EQ(row.FreeReceiveComplete->active(), expected.free_reward == Taken);
  }
  EXPECT_EQ(page().itemList.size(), TBL::SEASONPASSDATA_TABLE::RowsRef().size()) << "the tiers are created only once";
}

TEST_F(SeasonPassTest, ARewardIsRequestedOnceAndFliesFromItsIcon) {
  Enter();
  page().scrollrect->SetVerticalPosition(1);
  Run(0.1f);
  Tap(tier(2).passItem->object());  // locked, so no request is sent
  Tap(*tier(2).FreeReceiveObj);
  Tap(*tier(2).FreeReceiveObj);
  const auto requests = ReceivedRequests<C2S_User_SeasonPass_Get>(server);
  ASSERT_EQ(requests.size(), 1u);
  const auto request = requests[0].Read<C2S_User_SeasonPass_Get>();
  EXPECT_EQ(std::tuple(request->NTier(), request->NGetCharge(), request->NGetFree()), std::tuple(2, 0, 1));

  const int gold = User().m_iGold;
  const auto answer = [](int result, bool is_pass_reward_taken, bool is_free_taken) {
    Receive<S2C_User_SeasonPass_Get>({.NResult = result,
        .StChangedSeasonPassInfo = Record<SeasonPassInfo>(2, is_pass_reward_taken, is_free_taken),
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 150)}});
  };
  answer(/*result=*/4, false, true);  // refused, so nothing changes
  EXPECT_EQ(User().m_iGold, gold);
  EXPECT_TRUE(tier(2).FreeReceiveObj->active());
  CloseNotice();

  User().m_bSeasonPass = true;
  const auto free_side = engine::WorldPosition(tier(2).freeItem->object());
  const auto pass_side = engine::WorldPosition(tier(2).passItem->object());
  EXPECT_EQ(page().GetRewardEffectPos(2, /*is_pass_reward=*/true), pass_side);
  answer(0, true, false);
  EXPECT_EQ(User().m_iGold, gold + 150);
  EXPECT_TRUE(tier(2).ReceiveComplete->active() && tier(2).FreeReceiveObj->active());
  EXPECT_EQ(page().GetRewardEffectPos(2, /*is_pass_reward=*/true), free_side)
      << "the pass reward was taken, so the next reward must fly from the icon of the free one";
}

TEST_F(SeasonPassTest, BothRewardsOfATierCanBeRequestedTogetherAndEachOnlyOnce) {
  User().m_bSeasonPass = true;
  Enter();
  page().scrollrect->SetVerticalPosition(1);
  Run(0.1f);
  Tap(*tier(2).FreeReceiveObj);
  Tap(*tier(2).ReceiveObj);
  Run(2);  // after two seconds, only the missing answer can block the next touch
  Tap(*tier(2).FreeReceiveObj);
  Receive<S2C_User_SeasonPass_Get>({.StChangedSeasonPassInfo = Record<SeasonPassInfo>(2, 0, 1)});
  Tap(*tier(2).ReceiveObj);  // the request for this reward is still unanswered
  std::vector<int> pass_reward_flags;
  for (const Packet& request : ReceivedRequests<C2S_User_SeasonPass_Get>(server))
    pass_reward_flags.push_back(request.Read<C2S_User_SeasonPass_Get>()->NGetCharge());
  EXPECT_EQ(pass_reward_flags, (std::vector{0, 1}));
}

// The season pass is an item (id 204). The server adds and removes it with the same message as other items.
TEST_F(SeasonPassTest, ANewSeasonPassTakesEffectInTheLobbyAtOnce) {
  AddPack(9002000);
  lobby().SetAvatarCardPack();
  Run(0.2f);
  const Toggle& sixth_deck = *UI().lobbyDeckInfo->DeckListToggle[5];
  const Label& opening_time = *lobby().LobbyCardPackSlotList[0]->OpenTime;
  const std::string time_without_pass = opening_time.text;
  for (const int change : {1, -1}) {
    Receive<S2C_User_Data_Changed>(0, std::vector{Record<ItemInfo>(204, change)}, nullptr, nullptr);
    Run(1);
    EXPECT_EQ(sixth_deck.interactable, change > 0);
    EXPECT_EQ(*opening_time.text != time_without_pass, change > 0) << "with the pass, card packs open sooner";
  }
}

TEST_F(SeasonPassTest, ACardPackFromATierIsOpened) {
  Enter();
  User().m_curSeasonPassTier = 7;
  const int gold = User().m_iGold;
  Receive<S2C_User_SeasonPass_Get>({.StChangedSeasonPassInfo = Record<SeasonPassInfo>(7, 0, 1),
      .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, 60)}});
  Run(0.1f);
  EXPECT_TRUE(UI().CardPackOpenCanvas && UI().CardPackOpenCanvas->object().active());
  EXPECT_EQ(User().m_iGold, gold) << "the gold is added after the contents were shown";
}

// The player may take several rewards before the first answer arrives.
TEST_F(SeasonPassTest, RewardsTakenTogetherAreShownOneAfterAnother) {
  Enter();
  constexpr int TierWithCardPack = 7;
  for (const auto& [tier_number, gold] : {std::pair(0, 100), std::pair(TierWithCardPack, 60), std::pair(2, 150)})
    Receive<S2C_User_SeasonPass_Get>({.StChangedSeasonPassInfo = Record<SeasonPassInfo>(tier_number, 0, 1),
        .StChangedItemInfoList = std::vector{Record<ItemInfo>(1, gold)}});
  const auto is_open = [](const Ref<Canvas>& page) { return page && page->object().active(); };
  Run(0.1f);
  EXPECT_TRUE(is_open(UI().rewardUICanvas) && !is_open(UI().CardPackOpenCanvas));
  EXPECT_EQ(*UI().rewardUI->DisplayCard->CardCount->text, "X100");
  UI().rewardUI->OnClickClose();
  Run(0.1f);
  ASSERT_TRUE(is_open(UI().CardPackOpenCanvas) && !is_open(UI().rewardUICanvas));
  UI().cardPackOpenPopup->BoxOpenEnd();
  UI().cardPackOpenPopup->OnClickClose();
  Run(2);
  EXPECT_TRUE(is_open(UI().rewardUICanvas) && !is_open(UI().CardPackOpenCanvas));
  EXPECT_EQ(*UI().rewardUI->DisplayCard->CardCount->text, "X150");
}

TEST_F(SeasonPassTest, PointsTurnIntoGoldAfterTheLastTier) {
  for (const auto& [current_tier, is_box_open] : {std::pair(34, false), std::pair(35, true)}) {  // 34 is the last tier
    SCOPED_TRACE(current_tier);
    User().m_curSeasonPassTier = current_tier;
    User().m_curSeasonPassGoldPoint = is_box_open ? 3 : 0;
    User().m_curSeasonPassReceiveGold = 1250;
    Enter();
    EXPECT_EQ(page().goldBoxItem->GoldBox->active(), is_box_open);
    EXPECT_EQ(page().SeasonPassGoldBoxGaugeCover->active(), is_box_open);
    EXPECT_EQ(page().pivot->active(), !is_box_open);
    EXPECT_EQ(page().UnLockBtn->interactable, !is_box_open);
    page().OnClickUnLockNextTier();
    const Ref<SeasonPassUnLockPopup> popup = SeasonPassUnLockPopup::GetPopup();
    EXPECT_EQ(popup && popup->object().active() && !popup->IsClosing(), !is_box_open);
    if (popup) popup->OnClickClose();
    Run(1);
  }
  const SeasonPassItemGoldBox& box = *page().goldBoxItem;
  EXPECT_EQ(*box.ReceiveGold->text, "75") << "each of the 3 points gives 25 gold";
  EXPECT_EQ(*box.ReceivedGold->text, "1250/25000");
  EXPECT_FLOAT_EQ(box.Gauge->fill, 1250 / 25000.f);

  // In one season, the gold box gives 25000 gold at most.
  for (const auto& [taken_gold, remaining_gold] : {std::pair(24'950, 50), std::pair(25'000, 0)}) {
    User().m_curSeasonPassReceiveGold = taken_gold;
    page().Refresh();
    EXPECT_EQ(*box.ReceiveGold->text, std::to_string(remaining_gold));
    EXPECT_EQ(box.ReceiveBtn->interactable, remaining_gold > 0);
  }

  page().goldBoxItem->OnClickReceiveGoldBox();
  page().goldBoxItem->OnClickReceiveGoldBox();
  EXPECT_EQ(ReceivedRequests<C2S_User_SeasonPass_GetGold>(server).size(), 1u);
  Receive<S2C_User_SeasonPass_GetGold>(4, nullptr);
  EXPECT_TRUE(Network().CanBeginRequest<C2S_User_SeasonPass_GetGold>());
}

TEST_F(SeasonPassTest, TheNextTierCanBePaidWithAllKindsOfJewels) {
  Enter();
  const auto buy = [](int cost) {
    SeasonPassUnLockPopup::ShowSeasonPassUnLockPopup(cost);
    Run(1);
    SeasonPassUnLockPopup::GetPopup()->OnClickBuy();
    SeasonPassUnLockPopup::GetPopup()->OnClickBuy();  // must not send another request
    Run(1);
  };
  // Closes the popup that offers to buy jewels. Returns whether it was open.
  const auto close_shop_offer = [] {
    const auto popup = Popups().PopupList.empty() ? nullptr : Popups().PopupList.back().As<SendShopBuyGameMoneyPopup>();
    if (popup) popup->OnClickClose();
    Run(1);
    return bool(popup);
  };
  buy(1'280);  // the player has 1200 free jewels and 80 purchased ones
  EXPECT_EQ(ReceivedRequests<C2S_User_SeasonPass_Unlock>(server).size(), 1u);
  EXPECT_FALSE(close_shop_offer());
  buy(1'281);
  EXPECT_EQ(ReceivedRequests<C2S_User_SeasonPass_Unlock>(server).size(), 1u);
  EXPECT_TRUE(close_shop_offer());
  Receive<S2C_User_SeasonPass_Unlock>(3, nullptr);  // refused: not enough jewels
  Run(1);
  EXPECT_TRUE(close_shop_offer());

  const std::vector changes{Record<ItemInfo>(2, -34), Record<ItemInfo>(205, 1)};  // 34 jewels less, one tier more
  Receive<S2C_User_SeasonPass_Unlock>(0, changes);
  EXPECT_EQ(User().m_curSeasonPassTier, 3);
  EXPECT_TRUE(tier(3).FreeReceiveObj->active());
  EXPECT_EQ(page().pivot->parent(), &tier(3).object());
  const auto announcement = [] { return Popups().PopupList.back().As<SeasonPassLockedOpen>(); };
  EXPECT_TRUE(announcement());
  Popups().CloseLastPopup();
  Run(1);
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::Cash, /*mentions_shortage=*/false, nullptr);
  Receive<S2C_User_SeasonPass_Unlock>(0, changes);
  EXPECT_FALSE(announcement()) << "the new tier must not be announced while another popup is open";
}

// The server sends the new points after a battle. By then, the player may already have opened this page.
TEST_F(SeasonPassTest, TheOpenPageShowsANewTierAtOnce) {
  Enter();
  page().OnClickUnLockNextTier();
  Run(1);
  const Ref<SeasonPassUnLockPopup> confirmation = SeasonPassUnLockPopup::GetPopup();
  ASSERT_TRUE(confirmation->shown());
  Receive<S2C_User_Data_Changed>(0, std::vector{Record<ItemInfo>(205, 1), Record<ItemInfo>(13, -15)}, nullptr, nullptr);
  EXPECT_TRUE(tier(3).FreeReceiveObj->active());
  EXPECT_EQ(page().pivot->parent(), &tier(3).object());
  EXPECT_TRUE((*page().GaugeText->text).starts_with("5/"));
  Run(1);
  EXPECT_FALSE(confirmation->shown()) << "its price is outdated, since the next tier costs more";
}

TEST_F(SeasonPassTest, ThePlayersTierIsCentredAtEachScreenSize) {
  User().m_curSeasonPassTier = 12;
  for (const Vector2 size : {Vector2{1536, 2048}, Vector2{1080, 2340}, Vector2{1536, 2048}}) {
    engine::Device::SetScreen(size);
    Enter();
    EXPECT_NEAR(engine::LocalPoint(page().scrollrect->object(), engine::WorldPosition(*page().pivot)).y, 0, 1);
    page().OnClickClose(nullptr);
    Run(1);
  }
}

TEST_F(SeasonPassTest, ATapOnTheBannerScrollsToTheNextSpecialReward) {
  Enter();
  page().scrollrect->SetVerticalPosition(1);
  Run(0.1f);
  ASSERT_GE(page().MarkIndex, 0);
  const Ref<SeasonPassItem> announced_tier = page().MarkItems[page().MarkIndex];
  Tap(page().MarkObj->object());
  Run(0.1f);
  const engine::Rect view = engine::AreaOf(page().scrollrect->object());
  const Vector3 position = engine::WorldPosition(announced_tier->object());
  EXPECT_NEAR(engine::LocalPoint(page().scrollrect->object(), position).y, view.y + view.height / 2, 5);
  page().scrollrect->SetVerticalPosition(0);
  Run(0.1f);
  EXPECT_FALSE(page().MarkObj->object().active());
}

// When a new season begins, the server first sends the changes of the account, and then the notice of the new season.
// This test changes the account directly, and then receives the notice.
TEST_F(SeasonPassTest, ANewSeasonResetsTheOpenPage) {
  User().SeasonEndTime = Network().ServerClock().AddSeconds(2);
  User().SeasonPassRewardInfoList = {std::make_shared<SeasonPassRewardInfo>(0, true, false)};
  Enter();
  Run(3);
  EXPECT_EQ(*page().SeasonTime->text, "시즌 종료");  // "season over"
  User().CurSeasonID = 0;
  page().Refresh();
  EXPECT_FALSE(page().UnLockBtn->interactable) << "a tier bought between two seasons would be lost";
  User().m_curSeasonPassTier = User().m_iRoyalPass = 0;
  User().ClearSeasonPassRewardInfo();
  User().CurSeasonID = 2;
  User().SeasonEndTime = Network().ServerClock().AddSeconds(90'000);
  Receive<S2C_User_Season_Notice>(
      {.NSeasonID = 2, .NJoined = 1, .NPrevClass = 16, .NPrevTrophy = 5'000, .NClass = 14, .NTrophy = 4'000});
  Run(0.2f);
  EXPECT_EQ(*page().SeasonName->text, "시즌 2");
  EXPECT_EQ(*page().SeasonTime->text, "시즌 종료까지 1일 1시간");  // "1 day 1 hour until the season ends"
  EXPECT_TRUE(tier(0).FreeReceiveObj->active() && !tier(1).FreeReceiveObj->active());
}
