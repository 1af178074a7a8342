#include "battle_view/battle_record_ui.h"
#include "lobby/reward_ui.h"
#include "shop/card_pack_open_popup.h"
#include "tests/lobby/screens.h"
#include "ui/reward_show.h"

namespace {

// Tests the animation in which received gold and jewels fly to the counters that show how much the player has. At
// first, the player has 12,345 gold (item 1), 1,200 free jewels (item 2) and 80 purchased jewels (item 3).
struct RewardsTest : tests::Screens {
  void SetUp() override {
    Screens::SetUp();
    Open();
  }
  static bool IsFlying(const std::string& effect) { return bool(engine::Scenes::Active().Find(effect)); }
};

TEST_F(RewardsTest, ARewardChangesTheAccountAtOnceAndTheCountersLater) {
  UI().AddLobbyRewardItem({{1, 300}, {2, 10}});
  UI().AddLobbyRewardItem({{1, 400}, {3, 5}, {-7, 1}});  // there is no item -7
  ASSERT_EQ(UI().LobbyRewardItemList.size(), 4);         // both amounts of gold are in one entry
  UI().LobbyItemRewardAction();
  EXPECT_EQ(User().m_iGold, 13045);
  EXPECT_EQ(User().m_iJewel, 1210);
  EXPECT_EQ(User().m_iChargedJewel, 85);
  EXPECT_TRUE(UI().LobbyRewardItemList.empty());
  Run(0.2f);
  EXPECT_EQ(*lobby().goldText->text, "12,345");
  EXPECT_EQ(*lobby().cashText->text, "1,280");
  EXPECT_TRUE(IsFlying("UI_CoinAction_01") && IsFlying("UI_CashAction_01"));
  Run(4);
  EXPECT_EQ(*lobby().goldText->text, "13,045");
  EXPECT_EQ(*lobby().cashText->text, "1,295") << "the counter shows free and purchased jewels together";
  EXPECT_FALSE(IsFlying("UI_CoinAction_01") || IsFlying("UI_CashAction_01"));
}

TEST_F(RewardsTest, QuestPointsAreShownAtOnce) {
  User().SetUserQuestInfo(0, /*need_point=*/20, {}, {}, 0, 0, 0, 0, 0, 0, 0, 0, 0);
  User().m_iQuestPoint = 0;
  // UserItemType::QuestPoint is also the ID of the item for quest points.
  UI().AddLobbyRewardItem({{static_cast<int>(UserItemType::QuestPoint), 10}});
  UI().LobbyItemRewardAction();
  EXPECT_EQ(*lobby().questGauge->fill, 0.5f);
}

TEST_F(RewardsTest, SpentGoldChangesTheCounterWithoutFlyingCoins) {
  User().m_iGold -= 45;
  UI().PlayItemRewardActionEffect({1, -45}, {}, nullptr);
  EXPECT_FALSE(IsFlying("UI_CoinAction_01"));
  Run(1.5f);
  EXPECT_EQ(*lobby().goldText->text, "12,300");
}

TEST_F(RewardsTest, EqualItemsThatStartTogetherAreCountedTogether) {
  UI().rewardActionList = {{{1, 300}}, {{2, 80}}, {{1, 45}}};
  UI().RewardAction();
  Run(0.2f);
  EXPECT_EQ(*lobby().goldText->text, "12,000");
  EXPECT_EQ(*lobby().cashText->text, "1,200");
}

TEST_F(RewardsTest, CoinsFromOutsideTheScreenReachTheirCounter) {
  // Rewards can be this far away if the player closes a long page before the server's answer arrives.
  constexpr Vector3 FarAway{0, 700, 0};
  UI().PlayItemRewardActionEffect({1, 345}, FarAway, nullptr);
  Run(3);
  EXPECT_EQ(*lobby().goldText->text, "12,345");
  UI().SetSeasonPassUI();
  Run(1);
  UI().PlayItemRewardActionEffect({1, 345}, FarAway, nullptr);
  Run(3);
  EXPECT_EQ(*UI().NowUICanvas->object().Find("GoldPurse")->GetInChildren<Label>()->text, "12,345");
}

TEST_F(RewardsTest, APageOverTheLobbyShowsItsOwnCountersWhileRewardsFly) {
  UI().SetSeasonPassUI();
  Run(1);
  // The account already contains these rewards, so the page's counters first show 345 gold and 80 jewels less.
  UI().PlayItemRewardActionEffect({1, 345}, {}, nullptr);
  UI().PlayItemRewardActionEffect({2, 80}, {}, nullptr);
  const auto shown = [](const char* purse) -> std::string {
    const Ref<SceneObject> found = UI().NowUICanvas->object().Find(purse);
    return found ? *found->GetInChildren<Label>()->text : "";
  };
  Run(0.2f);
  EXPECT_EQ(shown("GoldPurse") + " " + shown("JewelPurse"), "12,000 1,200");
  EXPECT_EQ(*lobby().goldText->text, "12,345");
  Run(3);
  EXPECT_EQ(shown("GoldPurse") + " " + shown("JewelPurse"), "12,345 1,280");
  Run(2);
  EXPECT_EQ(shown("GoldPurse"), "") << "the page's counter disappears after the flight";

  UI().PlayItemRewardActionEffect({1, 345}, {}, nullptr);
  const Ref<Canvas> page = UI().NowUICanvas;
  Run(0.2f);
  UI().OnEscapeKeyDown();
  Run(2);
  EXPECT_FALSE(page->object().Find("GoldPurse")) << "the page's counter disappears with the page";
}

TEST_F(RewardsTest, TheCountersIncludePurchasesDuringAFlight) {
  // The player buys something while rewards fly: in the first pass before the first coin arrives, in the second pass
  // while the counters are changing.
  for (const float pause : {0.1f, 1.3f}) {
    User().m_iGold = 13000;
    User().m_iJewel = 2000;
    User().m_iChargedJewel = 0;
    UI().PlayItemRewardActionEffect({1, 1000}, {}, nullptr);
    UI().PlayItemRewardActionEffect({2, 100}, {}, nullptr);
    Run(pause);
    User().m_iGold -= 500;
    User().m_iJewel -= 50;
    lobby().UpdateUserInfo();
    Run(4);
    EXPECT_EQ(*lobby().goldText->text, "12,500");
    EXPECT_EQ(*lobby().cashText->text, "1,950");
  }
}

TEST_F(RewardsTest, OpeningAnotherPageStopsTheFlyingRewards) {
  const auto coins_fly = [] { return IsFlying("UI_CoinAction_01"); };
  // First, another page opens just before the lobby starts the flight.
  UI().AddLobbyRewardItem({{1, 300}});
  // After a battle, this flag is false, which makes the lobby show the rewards.
  lobby().CheckLobbyRewardItemProcess = false;
  Run(0.2f);
  UI().SetBattleRecordUI({});
  Run(1);
  EXPECT_FALSE(coins_fly());
  UI().battleRecordUI->OnClickLobby();

  // Then, another page opens during the flight.
  ASSERT_TRUE(WaitUntil(coins_fly, 0.05f));
  UI().SetBattleRecordUI({});
  Run(0.1f);
  EXPECT_FALSE(coins_fly());
  UI().battleRecordUI->OnClickLobby();
  Run(4);
  EXPECT_EQ(*lobby().goldText->text, "12,645");
}

TEST_F(RewardsTest, RewardsOfABattleCanBeSpentAtOnceAndFlyWhenThePlayerReturnsFromTheShop) {
  const auto coins_fly = [] { return IsFlying("UI_CoinAction_01"); };
  UI().AddLobbyRewardItem({{1, 300}});
  SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
  Run(0.1f);
  UI().OnLobbyLoadComplete();
  EXPECT_EQ(*lobby().goldText->text, "12,345") << "the counter changes only when the coins arrive";
  Run(0.3f);
  ShowPage(PanelHolder::Shop);
  EXPECT_TRUE(User().NeedCostItemCount(UserItemType::Gold, 12645));
  EXPECT_EQ(*lobby().goldText->text, "12,645");
  Run(2);
  EXPECT_FALSE(coins_fly());
  User().RemoveReward({{1, 12600}});  // the player buys something

  ShowPage(PanelHolder::Home);
  ASSERT_TRUE(WaitUntil(coins_fly, 0.05f));
  EXPECT_EQ(*lobby().goldText->text, "0") << "45 gold without the 300 that still fly would be a negative number";
  Run(4);
  EXPECT_EQ(*lobby().goldText->text, "45");
  EXPECT_EQ(User().m_iGold, 45);
  ShowPage(PanelHolder::Shop);
  ShowPage(PanelHolder::Home);
  Run(1);
  EXPECT_FALSE(coins_fly());
}

TEST_F(RewardsTest, RewardsOfABattleStayQueuedWhileOthersAreShown) {
  UI().AddLobbyRewardItem({{1, 300}});  // the reward of a battle
  NetworkVeltrane::Reward reward;
  reward.items_to_show = {{1, 50}};
  reward.packs = {{9001000, {{1, 10}}}};
  ShowReward(reward, Vector3());
  Run(1);
  UI().cardPackOpenPopup->cardPack->ProcessSkip();
  Run(1);
  UI().cardPackOpenPopup->CloseBtn->SetObjectActive(true);
  UI().cardPackOpenPopup->OnClickClose();
  Run(1);
  ASSERT_EQ(UI().rewardUI->List.size(), 1u);
  EXPECT_EQ(UI().rewardUI->List[0].ItemCount, 50);
  UI().rewardUI->OnClickClose();
  ASSERT_EQ(UI().LobbyRewardItemList.size(), 1u);
  EXPECT_EQ(UI().LobbyRewardItemList[0].ItemCount, 300);
}

}  // namespace
