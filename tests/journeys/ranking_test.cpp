#include "account/ranking_info_data.h"
#include "account/user_info_manager.h"
#include "engine/input.h"
#include "lobby/matching_packets.h"
#include "lobby/panel_holder.h"
#include "lobby/profile_popup.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_panel.h"
#include "progression/ranking_ui.h"
#include "tests/journeys/auto_player.h"
#include "ui/ui_manager.h"

struct RankingJourney : tests::BattleJourneyFixture {
  static constexpr int DeathMatch = 2;  // id of this event in the table EVENTMODEDATA

  bool WaitForPage(const std::string& page) {
    return tests::AutoPlayer{*player, [this] { AdvanceServerAndSecondPlayer(); }}.WaitForPage(page);
  }
};

TEST_F(RankingJourney, TheRankingShowsThePlayerAndOpensProfilesOfOthers) {
  game_server.Order("crowd 120");  // other players for the ranking
  ASSERT_TRUE(player->Tap("Sides/Menu") && player->Tap("MenuList/Ranking") && WaitForPage("RankingUI"));
  const RankingScroll& list = *UI().rankingUI->rankingScroll;
  tests::RunFrames(20);
  const auto row_of = [&](int account_id) -> SceneObject* {
    for (const auto& slot : list.itemList)
      if (slot->object().active() && slot->curData->UAID == account_id) return &slot->object();
    return nullptr;
  };
  EXPECT_TRUE(row_of(User().AccountUID));
  player->program.Tap("RankingUI/Places/Ways/First");
  tests::RunFrames(20);
  const RankingInfoData& best = *list.curList[0];
  engine::Input::Tap(*row_of(best.UAID));
  ASSERT_TRUE(WaitUntil([] { return UI().UserProfilePopup && UI().UserProfilePopup->shown(); }));
  EXPECT_EQ(*UI().UserProfilePopup->NicName->text, best.NickName);
  EXPECT_EQ(*UI().UserProfilePopup->RankingText->text, "1");
}

TEST_F(RankingJourney, TheRankingAnnouncesALowerRankOnTheFirstVisitOfADay) {
  game_server.Order("crowd 150");     // other players for the ranking
  game_server.Order("give 21 7000");  // 7000 trophies
  ASSERT_TRUE(player->Tap("ClassLevelUpPopup/Card/Ok") && player->CloseRewards());
  game_server.Order("advance 86400");
  game_server.Order("give 21 -4500");  // takes 4500 trophies away
  // For the game, the new day has begun when its attendance reward arrives.
  ASSERT_TRUE(WaitUntil([] { return User().IsEnableRecvAttendanceCheckReward(); }) && player->CloseRewards());
  ASSERT_TRUE(player->Tap("Sides/Menu") && player->Tap("MenuList/Ranking"));
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("RankingDownEffect"); }));
  tests::RunFrames(20);
  player->program.Tap("RankingDownEffect/Card/Ok");
  EXPECT_TRUE(WaitUntil([this] { return !player->program.Shows("RankingDownEffect"); }, 5));
}

TEST_F(RankingJourney, ALostDeathMatchLeadsBackToItsPage) {
  // Trophies for a higher class, since the death match is closed to the lowest classes.
  game_server.Order("give 21 1500");
  ASSERT_TRUE(player->CloseAutomaticPopups());
  // The first visit to the events page starts a guide. The lobby can't be touched until the guide is skipped.
  ASSERT_TRUE(player->Tap("Tabs/Row/Events") && WaitUntil([] { return !UI().LobbyUICanvas->touchable; }));
  ASSERT_TRUE(player->Tap("TutorialLobbyUI/SkipButton") && player->Tap("TutorialLobbyUI/Skip/Box/Ok"));
  ASSERT_TRUE(WaitUntil([] { return UI().LobbyUICanvas->touchable; }));
  tests::RunFrames(10);
  engine::Input::Tap(UI().LobbyEventModePanel->GetEventModeItem(DeathMatch)->object());
  ASSERT_TRUE(WaitForPage("DeathMatchModeUI"));
  ASSERT_TRUE(GetMatchedWithComputer("DeathMatchModeUI/Enter/On") && WaitForCardPlacement());
  NetworkVeltrane::SendBattleZoneGiveup();
  ASSERT_TRUE(WaitUntil([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  tests::RunFrames(30);
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  EXPECT_TRUE(WaitForPage("DeathMatchModeUI"));
  EXPECT_FALSE(UI().LobbyDeathMatchEventModeUI->MyWinCountInfoObject->active());
}
