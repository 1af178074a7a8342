#include "lobby/reward_ui.h"

#include "account/reward_card_info.h"
#include "tests/lobby/screens.h"
#include "ui/display_car_pack_card.h"

using namespace tests;

namespace {

constexpr int Gold = 1, Jewel = 2, CardPack = 9001000, Card = 1001000;

struct RewardUITest : Screens {
  RewardUI* page = nullptr;
  int close_count = 0;
  void SetUp() override {
    Screens::SetUp();
    page = &Make<RewardUI>("RewardUI");
    UI().rewardUI = page;
    UI().rewardUICanvas = page->object().Get<Canvas>();
    Run(0.1f);
  }
  void Show(const List<UserItemInfo>& items) {
    UI().SetRewardUI(items, Vector3(), {page, [this] { ++close_count; }});
  }
};

TEST_F(RewardUITest, RewardsAreShownOneByOneUntilThePageCloses) {
  Show({{Jewel, 10}, {Gold, 500}, {Jewel, 20}, {CardPack, 1}, {Card, 3}});
  std::string shown_amounts;
  for (int reward = 1; reward <= 3; ++reward) {
    shown_amounts += *page->DisplayCard->CardCount->text + " ";
    page->OnClickClose();
    EXPECT_EQ(close_count, reward < 3 ? 0 : 1) << "the page can't be closed before the last reward is shown";
    if (reward < 3) page->NextItem();
  }
  EXPECT_EQ(shown_amounts, "X500 X3 X30 ") << "jewels come last, as one reward; packs are opened on another page";
  page->OnClickClose();
  EXPECT_EQ(close_count, 1);
  Run(0.3f);
  Show({{CardPack, 1}});
  EXPECT_EQ(close_count, 2) << "without a reward to show, the page closes at once";
  EXPECT_FALSE(UI().PreviousScreen->shown()) << "the previous reward must not appear again";
}

TEST_F(RewardUITest, OnlyTheFirstCopyOfACardIsMarkedAsNew) {
  User().InitializeCardData();
  for (const bool is_first_copy : {true, false}) {
    Show(User().AddRewardCard({{Card, 1}}));
    EXPECT_EQ(page->DisplayCard->newCardObj->active(), is_first_copy);
    page->OnClickClose();
  }
}

TEST_F(RewardUITest, TheGoldForSurplusCardsCountsUp) {
  DisplayCarPackCard& card = *page->DisplayCard;
  page->rewardUI_obj->SetActive(true);
  card.SetCard(Card, 0, Gold, 100);
  std::string shown_amounts;
  for (int i = 0; i < 6; ++i) {
    Run(0.1f);
    shown_amounts += card.CountOverRewardText->text->substr(2) + " ";  // without the "+ " before the number
  }
  EXPECT_EQ(shown_amounts, "5 10 15 20 25 100 ") << "five small steps, and then the whole amount";
}

}  // namespace
