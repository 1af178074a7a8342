#include "lobby/cooperation_ui.h"

#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/event_mode_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;

namespace {

struct CooperationTest : tests::Screens {
  static CooperationUI& page() { return *UI().CooperationModeUI; }

  void SetUp() override {
    Screens::SetUp();
    User().SetCooperationThemeID(100);
    User().AddUserTicketItemInfo(203, 2, 3, 0);  // 2 of 3 co-op tickets
  }
  void Enter() {
    Open();
    lobby().OnClickCooperation();
    Run(3);
  }
  static std::string GaugeAndPacks() {
    return *page().TotalClearRoundGaugeText->text + " " + *page().ClearRoundRewardInfoText->text;
  }
};

TEST_F(CooperationTest, ClearedRoundsEarnCardPacks) {
  Enter();
  const struct {
    int old_rounds, added_rounds;
    const char *text_before, *text_after;
    float gauge;
  } cases[] = {{0, 4, "0/10 0/3", "4/10 0/3", 0.4f}, {8, 5, "8/10 0/3", "3/10 1/3", 0.3f},
      {8, 2, "8/10 0/3", "0/10 1/3", 0}, {5, 19, "5/10 0/3", "4/10 2/3", 0.4f}, {28, 2, "8/10 2/3", "10/10 3/3", 1},
      {25, 9, "5/10 2/3", "10/10 3/3", 1}};
  for (const auto& [old_rounds, added_rounds, text_before, text_after, gauge] : cases) {
    SCOPED_TRACE(text_after);
    page().UpdateTotalClearRoundUI(old_rounds, added_rounds, /*max_packs=*/3);
    EXPECT_EQ(GaugeAndPacks(), text_before);
    Run(1.5f);
    EXPECT_EQ(GaugeAndPacks(), text_after);
    EXPECT_FLOAT_EQ(page().TotalClearRoundGauge->fill, gauge);
    EXPECT_EQ(page().ClearRoundRewardBtn->object().active(), old_rounds + added_rounds >= 10);
  }
}

TEST_F(CooperationTest, ACardPackIsNotRequestedAgainBeforeTheServerAnswers) {
  tests::FakeServer server;
  Connect(server);
  const auto request_count = [&] { return ReceivedRequests<C2S_User_Coop_Reward_Update>(server).size(); };
  User().CurrentTotalCooperationClearedRound = 9;
  Enter();
  page().OnClickRecvClearReward();
  EXPECT_EQ(request_count(), 0u);
  User().CurrentTotalCooperationClearedRound = 12;
  page().RefreshUI(/*process_update_effect=*/false);
  page().OnClickRecvClearReward();
  page().OnClickRecvClearReward();
  EXPECT_EQ(request_count(), 1u);
  Receive<S2C_User_Coop_Reward_Update>({.NResult = 1, .NChangedClearCount = 2});
  EXPECT_EQ(User().CurrentTotalCooperationClearedRound, 12) << "the server has refused the request";
  page().OnClickRecvClearReward();
  EXPECT_EQ(request_count(), 2u);
}

// The player has left a battle and signed in again, while the partner has played on alone. So the result of the battle
// arrives while the player is in the lobby.
TEST_F(CooperationTest, ThePageShowsRoundsOfABattleThatEndedWithoutThePlayer) {
  const auto receive_result = [](int cleared_maze, int best_round, int total_rounds) {
    Receive<S2C_Battle_Zone_Battle_Result>(
        {.NClearedMazeID = cleared_maze, .NMaxCoopRound = best_round, .NCoopRewardCount = total_rounds});
  };
  User().CurrentTotalCooperationClearedRound = 8;
  receive_result(0, 4, 12);
  Enter();
  EXPECT_EQ(GaugeAndPacks() + " " + *page().RecordRoundText->text, "2/10 1/3 4");
  receive_result(0, 5, 13);
  Run(2);
  EXPECT_EQ(GaugeAndPacks() + " " + *page().RecordRoundText->text, "3/10 1/3 5");

  receive_result(/*cleared_maze=*/101, 0, 0);
  EXPECT_TRUE(User().IsClearedMaze(101));
  EXPECT_EQ(User().CurrentTotalCooperationClearedRound, 13) << "the result of a maze contains no co-op rounds";
}

// Simulates the server's answer to a matchmaking request, which arrives after the player has left the page.
TEST_F(CooperationTest, MatchmakingIsShownEvenIfThePageWasLeft) {
  PacketHandler::Instance().InitHandler();
  Enter();
  for (const float seconds : {0.f, 0.05f, 3.f}) {
    SCOPED_TRACE(seconds);
    page().OnClickClose();
    Run(seconds);
    Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::Coop_Matching), 7);
    Run(3);
    EXPECT_TRUE(lobby().object().Shown() && lobby().MatchingWaitObject && lobby().MatchingWaitObject->Shown());
    Receive<S2C_Matching_Exit>(0);  // ends the matchmaking, so the co-op page opens again
    Run(5);
    ASSERT_TRUE(page().object().Shown());
  }
}

TEST_F(CooperationTest, MatchmakingClosesThePageAndIsShownInTheLobby) {
  const tests::FakeServer server;
  Connect(server);
  Enter();
  page().OnClickQuickMatching();
  page().OnClickJoinPlay();
  EXPECT_FALSE(Popups().IsAnyOpen()) << "the popup for playing with a friend must not open during matchmaking";
  page().OnClickNolloPass();
  EXPECT_TRUE(Popups().IsAnyOpen());  // this popup must close when the server confirms the matchmaking
  Receive<S2C_Matching_Enter>(0, static_cast<int>(BattleZoneType::Coop_Matching), 7);
  Run(2);
  EXPECT_EQ(UI().currentUI, CurrentUIType::Lobby);
  EXPECT_FALSE(page().object().Shown() || Popups().IsAnyOpen());
  EXPECT_TRUE(lobby().IsShowMatchingEffect);
}

}  // namespace
