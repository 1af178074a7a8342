#include "progression/death_match_event_mode_ui.h"

#include "progression/event_mode_panel.h"
#include "progression/event_mode_ranking_item.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/event_mode_generated.h"
#include "protocol/profile_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;

namespace {

struct DeathMatchTest : tests::Screens {
  static constexpr int EventID = 2, TicketID = 210;

  static DeathMatchEventModeUI& page() { return *UI().LobbyDeathMatchEventModeUI; }

  void SetUp() override {
    Screens::SetUp();
    event_ = std::make_shared<EventModeGameInfo>(EventID, Now - 60, Now + 60, true);
    EventModeManager::Instance().EventModeInfos = {event_};
    User().AddUserTicketItemInfo(TicketID, 1, 1, 0);
    User().tutorialStep = static_cast<int>(TutorialID::EventModeUIComplete);
  }
  void Enter() {
    Open();
    lobby().OnClick(PanelHolder::Events, /*skips_motion=*/true);
    Run(0.2f);
    Tap(UI().LobbyEventModePanel->GetEventModeItem(EventID)->object());
    Run(2);
  }
  // Simulates a ranking from the server, with each player's number of wins, and whether the player is online. Returns
  // what the page then shows. For example, "1:5연승+ 2:4연승- " means that the first player has 5 wins and is online,
  // and the second player has 4 wins and is offline.
  static std::string ReceiveRanking(const std::vector<std::pair<int, bool>>& players) {
    RecordList<DeathMatchRankingInfo> rows;
    for (const auto& [wins, is_online] : players)
      rows.push_back({.NRank = 99, .NUAID = 1, .NWinCount = wins, .BOnline = is_online});
    Receive<S2C_User_DeathMatchRanking_Load>(rows);
    std::string shown;
    for (const auto& row : page().DeathMatchRankingItemList) {
      if (!row->object().active()) continue;
      shown += engine::ToText(row->UserRank) + ":" + *row->WinCountInfoText->text;
      shown += row->OnLineImage->object().active() ? "+ " : "- ";
    }
    return shown;
  }
  Shared<EventModeGameInfo> event_;
};

TEST_F(DeathMatchTest, ThePageShowsTheRankingThatArrivedLast) {
  Enter();
  EXPECT_TRUE(page().NoExistRankingListText->object().active());
  EXPECT_EQ(ReceiveRanking({{5, true}, {4, false}, {1, true}}), "1:5연승+ 2:4연승- 3:1연승+ ");
  EXPECT_FALSE(page().NoExistRankingListText->object().active());
  EXPECT_EQ(ReceiveRanking({{6, false}}), "1:6연승- ");
  EXPECT_EQ(ReceiveRanking({}), "");
  EXPECT_EQ(page().DeathMatchRankingItemList.size(), 3u);
}

TEST_F(DeathMatchTest, TheRewardForTheNextWinIsShown) {
  Enter();
  const auto last = TBL::DEATHMATCHREWARDDATA_TABLE::RowsRef().back();
  for (const int wins : {0, 2, 99}) {
    SCOPED_TRACE(wins);
    event_->DeathMatchWinCount = wins;
    page().RefreshUI();
    EXPECT_EQ(page().MyWinCountInfoObject->active(), wins > 0);
    const auto row = wins == 99 ? last : TBL::DEATHMATCHREWARDDATA_TABLE::FindById(wins + 1);
    // The page counts the rewards from 1, the table from 0.
    EXPECT_EQ(*page().RewardItemCount_1->text, engine::ToText(row->RewardAmount_0));
    const bool is_card_pack = row->RewardID_1 > 9'000'000;
    EXPECT_EQ(page().RewardItem_2->object().Get<Button>()->enabled(), is_card_pack) << "only card packs have a tooltip";
  }
}

TEST_F(DeathMatchTest, ThePictureOfARewardDependsOnItsAmount) {
  Enter();
  // Item 1 is gold, and the items 2 and 3 are jewels. Item 0 stands for no reward.
  const struct {
    int item, count;
    const char *picture, *text;
  } cases[] = {{1, 999, "coin_handful", "999"}, {1, 1000, "coin_pocket", "1000"}, {1, 3000, "coin_box", "3000"},
      {2, 399, "crystal_handful", "399"}, {3, 400, "crystal_pocket", "400"}, {2, 1000, "crystal_VipBoxl", "1000"},
      {2, 1, "crystal_handful", ""}, {0, 5, nullptr, ""}, {1, 0, nullptr, ""}};
  for (const auto& [item, count, picture, text] : cases) {
    SceneObject& icon_parent = *page().RewardItemObject_1;
    page().RefreshRewardItemUI(icon_parent, *page().RewardItem_1, *page().RewardItemCount_1, item, count);
    EXPECT_EQ(icon_parent.active(), picture != nullptr) << item << "×" << count;
    if (!picture) continue;
    EXPECT_EQ(*page().RewardItem_1->sprite, std::string("ImageResource/Item/icon_") + picture);
    EXPECT_EQ(*page().RewardItemCount_1->text, text);
  }
}

TEST_F(DeathMatchTest, ABattleNeedsATicketAndARunningEventAndIsRequestedOnce) {
  tests::FakeServer server;
  Connect(server);
  Enter();
  const auto can_enter = [&] {
    Run(0.1f);
    EXPECT_NE(page().EnterBattleOn->active(), page().EnterBattleOff->active());
    return page().EnterBattleOn->active();
  };
  EXPECT_TRUE(can_enter());
  User().UpdateUserTicketItemCount(TicketID, 0);
  EXPECT_FALSE(can_enter());
  EXPECT_EQ(*page().DeathMatchTicketOffText->text, "0/1");
  User().UpdateUserTicketItemCount(TicketID, 1);
  EXPECT_TRUE(can_enter());
  page().OnClickEnterBattle();
  page().OnClickEnterBattle();
  event_->EndTime = event_->StartTime;
  EXPECT_FALSE(can_enter()) << "the event is over";
  ReceiveRanking({{5, true}});
  const EventModeRankingItem& best_player = *page().DeathMatchRankingItemList[0];
  best_player.object().Get<Button>()->Click();
  best_player.object().Get<Button>()->Click();

  page().OnClickClose();
  Run(2);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  const auto request_count = [&](std::uint16_t id) {
    return std::ranges::count_if(server.Received(), [id](const Packet& packet) { return packet.Id() == id; });
  };
  ASSERT_TRUE(WaitUntil([&] { return request_count(PacketId<C2S_User_DeathMatchRanking_Load>) == 2; }))
      << "one request when the page opens, and one when it closes";
  EXPECT_EQ(request_count(PacketId<C2S_Matching_Enter>), 1) << "although the button was pressed twice";
  EXPECT_EQ(request_count(PacketId<C2S_User_Profile_Load>), 1) << "although the best player was pressed twice";
}

TEST_F(DeathMatchTest, SearchingForAnOpponentOpensTheLobbyAndCancellingReturnsToThePage) {
  Enter();
  Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::DeathMatchMode), 5);
  Run(2);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Home);
  EXPECT_TRUE(lobby().IsShowMatchingEffect);
  Receive<S2C_Matching_Exit>(0);
  Run(4);
  EXPECT_EQ(UI().currentUI, CurrentUIType::DeathMatchMode) << "the search was cancelled";
}

}  // namespace
