#include <limits>

#include "account/ranking_info_data.h"
#include "core/device_config_manager.h"
#include "engine/device.h"
#include "progression/ranking_effect_popups.h"
#include "progression/ranking_ui.h"
#include "protocol/progression_generated.h"
#include "tests/lobby/screens.h"
#include "ui/window_opener.h"

using namespace NetworkVeltrane;

namespace {

struct RankingTest : tests::Screens {
  using Rows = RecordList<RankingInfo>;
  static constexpr int OwnID = 77, Day = 86'400;

  static RankingUI& page() { return *UI().rankingUI; }
  static RankingScroll& list() { return *page().rankingScroll; }

  static Rows Players(int count, int own_rank = 0, int own_change = 0) {
    Rows rows;
    for (int rank = 1; rank <= count; ++rank)
      rows.push_back({.NRank = rank,
          .NChangeRank = rank == own_rank ? own_change : 0,
          .NUAID = rank == own_rank ? OwnID : 1000 + rank});
    return rows;
  }
  // The page announces at most once a day that the player has moved to another range of ranks. So each call dates the
  // ranking one day later than the previous call.
  void ReceiveRanking(const Rows& top, const Rows& own = {}, const Rows& previous_season = {}) {
    Receive<S2C_User_Ranking_Load>(top, own, previous_season, Now + Day * ++days_);
  }
  void SetUp() override {
    Screens::SetUp();
    DeviceConfigManager::Instance().DeleteKey("RankingCheckDate");
    User().SeasonEndTime = SystemDef::ConvertFromUnixTimestamp(Now + 3000);
    Open();
  }
  int days_ = 0;
};

TEST_F(RankingTest, AFewRowsAreReusedForAThousandPlayers) {
  ReceiveRanking(Players(1000));
  Run(1.5f);
  const float view_height = list().object().rectangle()->rect().height;
  const float row_height = list().RankingSlotRect->rect().height;
  EXPECT_LE(static_cast<float>(list().itemList.size()), view_height / row_height + 3);
  for (const float scroll_position : {1.f, 0.9f, 0.905f, 0.55f, 0.f, 0.1f, 1.f}) {
    SCOPED_TRACE(scroll_position);
    list().scrollView->SetVerticalPosition(scroll_position);
    tests::RunFrames(1, 0.02f);
    // No rank is missing, and the rows fill the view from the upper to the lower edge.
    std::map<float, int> visible_ranks;  // the keys are the distances of the rows from the upper edge
    for (const auto& slot : list().itemList) {
      const float distance = -(slot->object().position->y + list().thisRect->object().position->y);
      const bool is_in_view = distance < view_height && distance + row_height > 0;
      if (slot->object().active() && is_in_view) visible_ranks[distance] = slot->curData->Rank;
    }
    ASSERT_FALSE(visible_ranks.empty());
    // At the top of the list (position 1), the header is above the first row. At the end (position 0), there is a gap
    // below the last row.
    if (scroll_position < 1) EXPECT_LE(visible_ranks.begin()->first, 0);
    if (scroll_position > 0) EXPECT_GT(visible_ranks.rbegin()->first + row_height, view_height);
    for (auto current = visible_ranks.begin(); std::next(current) != visible_ranks.end(); ++current)
      EXPECT_EQ(std::next(current)->second, current->second + 1);
  }
  const size_t row_count = list().itemList.size();
  engine::Device::SetScreen({1080, 1440});
  tests::RunFrames(2, 0.02f);
  EXPECT_NE(list().itemList.size(), row_count) << "a smaller window needs fewer rows";
  engine::Device::SetScreen({1080, 2340});
  tests::RunFrames(2, 0.02f);
  EXPECT_EQ(list().itemList.size(), row_count) << "the window has its old height again";
}

TEST_F(RankingTest, ThePlayersOwnRowFollowsTheBestHundredAndIsCentred) {
  ReceiveRanking(Players(100), {{.NRank = 2345, .NUAID = OwnID}});
  Run(3);
  EXPECT_TRUE(page().MyRankBtn->object().active());
  EXPECT_TRUE(list().DivideUIRect->object().active());
  const auto own = std::ranges::find(list().itemList, 2345, [](const auto& slot) { return slot->curData->Rank; });
  ASSERT_NE(own, list().itemList.end());
  const float middle = (*own)->object().position->y - list().RankingSlotRect->rect().height / 2;
  EXPECT_NEAR(middle + list().thisRect->object().position->y, -list().object().rectangle()->rect().height / 2, 1);
  const std::string time_left = list().SeasonTime->text;
  Run(120);
  EXPECT_NE(*list().SeasonTime->text, time_left)
      << "the countdown must not stop when the list jumps to the player's row";

  ReceiveRanking(Players(3));
  EXPECT_EQ(list().curList.size(), 101u) << "an open page only changes when a new season has begun";
}

TEST_F(RankingTest, ANewRankRangeIsAnnouncedOnceADay) {
  // The ranks 11 to 50 and 51 to 100 are two of the ranges. The previous rank was `rank + change`.
  const struct {
    int rank, change;
    bool up, down;
  } cases[] = {
      {40, 15, true, false}, {40, 5, false, false}, {60, -20, false, true}, {60, 0, false, false},
      {std::numeric_limits<int>::max(), 1, false, false},  // the previous rank doesn't fit into an int
  };
  const auto is_open = [](const auto& popup) { return popup && popup->object().Shown(); };
  for (const auto& [rank, change, up, down] : cases) {
    SCOPED_TRACE(testing::Message() << rank << " " << change);
    for (const bool same_day : {false, true}) {
      if (same_day) --days_;  // gives the next ranking the same date as the previous one
      // The client only reads the second list if the player is not among the best 100.
      ReceiveRanking(Players(100, rank, change), {{.NRank = rank, .NChangeRank = change, .NUAID = OwnID}});
      Run(1.5f);
      EXPECT_EQ(is_open(GetWindow<RankingUpEffectPopup>("RankingUpEffect")), up && !same_day);
      EXPECT_EQ(is_open(GetWindow<RankingDownEffectPopup>("RankingDownEffect")), down && !same_day);
      if (!Popups().PopupList.empty()) Popups().CloseLastPopup();
      Run(0.5f);
      page().OnClickClose();
      Run(1.5f);
      ASSERT_EQ(UI().currentUI, CurrentUIType::Lobby);
    }
  }
}

TEST_F(RankingTest, ANewSeasonReloadsTheOpenPage) {
  tests::FakeServer server;
  Connect(server);
  ReceiveRanking(Players(101));
  Run(1.5f);
  User().CurSeasonID = 2;
  Receive<S2C_User_Season_Notice>(
      {.NSeasonID = 2, .NJoined = 1, .NPrevClass = 16, .NPrevTrophy = 5'000, .NClass = 14, .NTrophy = 4'000});
  ASSERT_TRUE(WaitUntil([&] { return server.Last().Id() == PacketId<C2S_User_Ranking_Load>; }));
  ReceiveRanking(Players(3));
  EXPECT_EQ(list().curList.size(), 3u);
}

TEST_F(RankingTest, ClosingThePreviousSeasonReturnsToTheCurrentOne) {
  ReceiveRanking(Players(101), {}, Players(2));
  Run(1.5f);
  page().OnClickPrevSeason();
  Run(1.5f);
  EXPECT_EQ(list().curList.size(), 2u);
  EXPECT_FALSE(list().TopUIRect->object().active());
  EXPECT_FALSE(list().itemList[0]->ProfileBtn->enabled());
  EXPECT_EQ(std::ranges::count_if(list().itemList, [](const auto& slot) { return slot->object().active(); }), 2);
  page().OnClickClose();
  Run(1.5f);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Ranking);
  EXPECT_TRUE(list().DivideUIRect->object().active());
  EXPECT_TRUE(list().itemList[0]->ProfileBtn->enabled());
}

}  // namespace
