// Tests of the pages and popups in the lobby.
#include <limits>

#include <fmt/format.h>

#include "lobby/game_option.h"
#include "lobby/panel_holder.h"
#include "progression/mastery.h"
#include "tables/mode_tables.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/tour.h"
#include "ui/ui_manager.h"

using tests::RunFrames, tests::OpenCardPackPopup, tests::OpenCardPopup, tests::OpenOfferPopup, tests::Page,
    tests::Snapshot;

namespace {

int EventModeID(EventModeType type) {
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef())
    if (mode->ModeType == type) return mode->EventModeID;
  return 0;
}
// Popups and pages to be tested in addition to tests::Pages.
const std::vector<Page> Windows{
    {"a card", [] { OpenCardPopup(1008000); }},
    {"a card pack", OpenCardPackPopup},
    {"gold of the shop", [] { OpenOfferPopup(ShopProductGrop::Gold); }},
    {"a card pack of the shop", [] { OpenOfferPopup(ShopProductGrop::Cardpack); }},
    {"an emoticon of the shop", [] { OpenOfferPopup(ShopProductGrop::Emoticon); }},
    {"modes", [] { UI().LobbyUIPanelHolder->OnClickMode(); }},
    {"trials", [] { UI().SetAIEventModeUI(EventModeID(EventModeType::AIEventMode), true); }},
    {"random decks", [] { UI().LobbyUIPanelHolder->ShowRandomDeckModePopup(true, nullptr); }},
    {"options", [] { UI().ShowGameOptionUI(GameOptionTab::Game); }},
    {"money", [] { UI().LobbyUIPanelHolder->OnClickCash(); }},
    {"a mastery",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->MasteryIconList[0]->OnClickIcon();
}},
};
std::vector<Page> PagesAndWindows() {
  std::vector<Page> all = tests::Pages();
  // Leaves out the mail page. It would not change, since the server gives the items in these tests directly to the
  // player, not by mail.
  std::erase_if(all, [](const Page& page) { return page.name == std::string("mail"); });
  all.insert(all.end(), Windows.begin(), Windows.end());
  return all;
}

struct OpenPages : tests::Journey, testing::WithParamInterface<Page> {
  // Waits for the answers to all requests, and 3 seconds for animations to end. Closes the popups that announce a new
  // class.
  void WaitForUpdates() {
    tests::Program& program = player->program;
    while (true) {
      player->WaitForAnswers();
      RunFrames(30, 0.1f);
      if (!program.Shows("ClassLevelUpPopup")) return;
      program.Tap("ClassLevelUpPopup/Card/Ok");
    }
  }
  void SendOrdersAndWait(std::initializer_list<const char*> orders) {
    for (const char* order : orders) game_server.Order(order);
    WaitForUpdates();
  }
  // Reads the page in front, without the lobby behind it.
  Snapshot ReadPage() const {
    Snapshot contents = tests::ReadScreen();
    const bool is_lobby_in_front = UI().NowUICanvas == UI().LobbyUICanvas && !Popups().IsAnyOpen();
    std::erase_if(contents, [=](const auto& entry) {
      const auto has = [&](const char* part) { return entry.first.find(part) != entry.first.npos; };
      const bool is_behind =
          !is_lobby_in_front && (has("LobbyUI/Pager/") || has("LobbyUI/Top/") || has("LobbyUI/Tabs/"));
      // Leaves out the profile's numbers of cards. The game only requests them when it opens the profile, so an open
      // profile may show old numbers.
      return is_behind || has("Figures/Cards") || has("Figures/Kinds");
    });
    return contents;
  }
};

// When the player receives items, an open page must show them at once. To check this, the test compares the page with
// the same page after it was closed and opened again.
TEST_P(OpenPages, ShowGiftsAtOnce) {
  // The player must own the card and the card pack whose popups `Windows` opens.
  SendOrdersAndWait({"give 1008000 1", "give 9001000 1"});
  ASSERT_TRUE(player->ReturnToLobby());
  GetParam().open();
  WaitForUpdates();
  // Gives the player items of all kinds, starts a bonus event, and completes the quests and a step of the guide
  // mission.
  SendOrdersAndWait({"give 1 500", "give 2 500", "give 21 300", "give 13 300", "give 11 300", "give 14 2", "give 202 1",
      "give 203 1", "give 204 1", "give 206 3", "give 208 1", "give 1008000 300", "give 1012000 300", "give 7000008 1",
      "give 8000300 1", "bonus 1 5 1000", "finish", "step"});
  const Snapshot open_page = ReadPage();
  ASSERT_TRUE(player->ReturnToLobby());
  WaitForUpdates();
  GetParam().open();
  WaitForUpdates();
  EXPECT_EQ(fmt::format("{}", fmt::join(tests::Differences(open_page, ReadPage()), "\n")), "");
}

INSTANTIATE_TEST_SUITE_P(Lobby, OpenPages, testing::ValuesIn(PagesAndWindows()), [](const auto& info) {
  std::string name = info.param.name;
  std::erase_if(name, [](char character) { return !std::isalpha(character); });
  return name;
});

// Even if the account contains the lowest or highest possible numbers, no page may crash, and the player must be able
// to leave each page.
struct ExtremeNumbers : tests::Journey {};

TEST_F(ExtremeNumbers, LeaveAllPagesUsable) {
  // Removes the listener that makes the test fail when an error is reported, because pages may report an unknown class
  // or level.
  engine::ErrorReported.Clear();
  UserInfoManager& user = User();
  int* const amounts[] = {&user.m_iGold, &user.m_iJewel, &user.m_iQuestPoint, &user.m_iRoyalPass, &user.m_iMasteryPoint,
      &user.m_iEXP, &user.m_iTrophy, &user.m_curSeasonPassTier, &user.m_curSeasonPassGoldPoint,
      &user.m_curSeasonPassReceiveGold, &user.CardPackOpenByADCount, &user.MazeThemeChangeRemainCount,
      &user.CurrentTotalCooperationClearedRound};
  for (const int extreme : {std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
    // The first visit uses a valid level and class. With invalid ones, a page may stop with an error before it reads
    // the other numbers.
    user.m_level = user.m_iClass = 2;
    // The co-op page subtracts this number from CurrentTotalCooperationClearedRound. The number is chosen so that the
    // difference doesn't fit into an int.
    user.CooperationClearedRoundChangeValue = -1 - extreme;
    for (int* amount : amounts) *amount = extreme;
    tests::VisitPages(*player);
    ASSERT_TRUE(player->ReturnToLobby()) << extreme;
    user.AddExpAndLevels(/*exp=*/extreme, /*levels=*/1, /*mastery_points=*/extreme);
    user.m_level = user.m_iClass = extreme;
    tests::VisitPages(*player);
    ASSERT_TRUE(player->ReturnToLobby()) << extreme << " as level and class";
  }
}

}  // namespace
