// Whatever the player gets while a page is open shows there at once: the page looks the same when it is opened again.
#include <limits>

#include <fmt/format.h>

#include "lobby/game_option.h"
#include "lobby/panel_holder.h"
#include "tables/mode_tables.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/tour.h"
#include "ui/ui_manager.h"

using tests::Frames, tests::Page, tests::ShowBag, tests::ShowCard, tests::ShowOffer, tests::Sight;

namespace {

int Mode(EventModeType type) {
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef())
    if (mode->ModeType == type) return mode->EventModeID;
  return 0;
}
// Popups and windows, in addition to the pages of the tour.
const std::vector<Page> Windows{
    {"a card", [] { ShowCard(1008000); }},
    {"a bag", ShowBag},
    {"gold of the shop", [] { ShowOffer(ShopProductGrop::Gold); }},
    {"a bag of the shop", [] { ShowOffer(ShopProductGrop::Cardpack); }},
    {"an emoticon of the shop", [] { ShowOffer(ShopProductGrop::Emoticon); }},
    {"modes", [] { UI().LobbyUIPanelHolder->OnClickMode(); }},
    {"trials", [] { UI().SetAIEventModeUI(Mode(EventModeType::AIEventMode), true); }},
    {"random decks", [] { UI().LobbyUIPanelHolder->ShowRandomDeckModePopup(true, nullptr); }},
    {"options", [] { UI().ShowGameOptionUI(GameOptionTab::Game); }},
    {"money", [] { UI().LobbyUIPanelHolder->OnClickCash(); }},
};
std::vector<Page> All() {
  std::vector<Page> all = tests::Pages();
  std::erase_if(all, [](const Page& page) { return page.name == std::string("mail"); });  // reads its list once
  all.insert(all.end(), Windows.begin(), Windows.end());
  return all;
}

struct OpenPages : tests::Journey, testing::WithParamInterface<Page> {
  void Order(std::initializer_list<const char*> orders) {
    for (const char* order : orders) game.Order(order);
    Rest();
  }
  // Closes the popups that open by themselves, but not the page.
  void Rest() {
    tests::Program& program = player->program;
    do {
      player->ReceivesAnswers();
      Frames(30, 0.1f);
    } while (program.Shows("ClassLevelUpPopup") && (program.Tap("ClassLevelUpPopup/Card/Ok"), true));
  }
  Sight Look() const {
    Sight sight = tests::Look();
    const bool turned = UI().NowUICanvas == UI().LobbyUICanvas && !Popups().IsAnyOpen();
    std::erase_if(sight, [=](const auto& one) {
      const auto has = [&](const char* part) { return one.first.find(part) != one.first.npos; };
      const bool behind = !turned && (has("LobbyUI/Pager/") || has("LobbyUI/Top/") || has("LobbyUI/Tabs/"));
      return behind || has("Figures/Cards") || has("Figures/Kinds");  // counted by the server when the page opens
    });
    return sight;
  }
};

TEST_P(OpenPages, ShowWhatComes) {
  Order({"give 1008000 1", "give 9001000 1"});
  ASSERT_TRUE(player->GoesHome());
  GetParam().open();
  Rest();
  Order({"give 1 500", "give 2 500", "give 21 300", "give 13 300", "give 11 300", "give 14 2", "give 202 1",
      "give 203 1", "give 204 1", "give 206 3", "give 208 1", "give 1008000 300", "give 1012000 300", "give 7000008 1",
      "give 8000300 1", "bonus 1 5 1000", "finish", "step"});
  const Sight open = Look();
  ASSERT_TRUE(player->GoesHome());
  Rest();
  GetParam().open();
  Rest();
  EXPECT_EQ(fmt::format("{}", fmt::join(tests::Differences(open, Look()), "\n")), "");
}

INSTANTIATE_TEST_SUITE_P(Lobby, OpenPages, testing::ValuesIn(All()), [](const auto& info) {
  std::string name = info.param.name;
  std::erase_if(name, [](char letter) { return !std::isalpha(letter); });
  return name;
});

// Whatever numbers the server sends, no page computes anything undefined, and the player can go on to the next one.
struct ExtremeNumbers : tests::Journey {};

TEST_F(ExtremeNumbers, LeaveAllPagesUsable) {
  engine::reported.Clear();  // pages may report an unknown class or level
  UserInfoManager& user = User();
  int* const amounts[] = {&user.m_iGold, &user.m_iJewel, &user.m_iQuestPoint, &user.m_iRoyalPass, &user.m_iMasteryPoint,
      &user.m_iEXP, &user.m_iTrophy, &user.m_curSeasonPassTier, &user.m_curSeasonPassGoldPoint,
      &user.m_curSeasonPassReceiveGold, &user.CardPackOpenByADCount, &user.MazeThemeChangeRemainCount,
      &user.CurrentTotalCooperationClearedRound};
  for (const int extreme : {std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
    user.m_level = user.m_iClass = 2;
    user.CooperationClearedRoundChangeValue = -1 - extreme;
    for (int* amount : amounts) *amount = extreme;
    tests::Tour(*player);
    ASSERT_TRUE(player->GoesHome()) << extreme;
    user.AddLevels(extreme, 1, extreme);
    user.m_level = user.m_iClass = extreme;
    tests::Tour(*player);
    ASSERT_TRUE(player->GoesHome()) << extreme << " as level and class";
  }
}

}  // namespace
