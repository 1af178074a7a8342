#include <fstream>
#include <sstream>

#include <fmt/format.h>
#include <unistd.h>

#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle_view/battle_result_popup.h"
#include "tests/journeys/battle_journey.h"
#include "tests/journeys/second_program.h"

using NetworkVeltrane::NetworkManager, tests::Battle, tests::BattleJourney;

namespace {

constexpr const char *Servers = "SECOND_PLAYER_SERVERS", *Seen = "SECOND_PLAYER_SEEN";  // in the second's environment

// Who stood at the end of the first fights, and how healthy he was, as this player saw it. Empty when they don't end.
std::string WatchesBattle(const std::function<void()>& at_each_second) {
  std::string seen;
  constexpr int Rounds = 3;
  int round = 0;
  for (int frame = 1; frame < 12000; ++frame) {
    engine::RunFrame(0.1f);
    if (frame % 10 == 0) at_each_second();
    const auto battle = BattleManager::Current();
    if (!battle) continue;
    if (!battle->RoundBattleEnd || battle->m_iBattleRound == round) continue;
    seen += fmt::format("round {}:", round = battle->m_iBattleRound);
    for (const Ref<BattleCharacter>& unit : battle->m_listCharacterInfo)
      seen += fmt::format(" {} has {}", unit->CharacterID, unit->HP);
    seen += '\n';
    if (round == Rounds) return seen;
  }
  return "";
}

// He places his first unit himself and leaves the rest to the game.
TEST_F(BattleJourney, FromTheLobbyThroughAllRoundsAndBack) {
  ASSERT_TRUE(MeetsComputer());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("AutoButton"));
  ASSERT_TRUE(Until([] { return bool(Battle().resultPopup); }, 1200));
  const int trophies = UserInfoManager::Instance().m_iTrophy;
  const bool won = Battle().resultPopup->MyWin->object().active();
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  ASSERT_TRUE(player->GetsToLobby());
  tests::Frames(100);
  EXPECT_EQ(UserInfoManager::Instance().m_iTrophy > trophies, won);
  EXPECT_EQ(UserInfoManager::Instance().m_iRoyalPass, 20);
  EXPECT_FALSE(BattleManager::Current());
}

TEST_F(BattleJourney, WhoGivesUpInTheMazeIsBackOnItsPage) {
  NetworkManager::Instance().CreateBattleZone(BattleZoneType::PVE, UserInfoManager::Instance().MazeThemeID + 1);
  ASSERT_TRUE(InSetUp());
  PlacesUnit();
  ASSERT_TRUE(player->Tap("TimerSkipButton"));
  ASSERT_TRUE(Until([] { return Battle().m_eCurrentBattleState == BattleGameState::Play; }));
  EXPECT_FALSE(Battle().m_listCharacterInfo.empty());
  ASSERT_TRUE(player->Tap("GiveupButton") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(Until([this] { return player->program.Shows("BattleResultPopup/Button/CloseBtn"); }));
  player->program.Tap("BattleResultPopup/Button/CloseBtn");
  EXPECT_TRUE(Until([this] { return player->program.Shows("MazeUI"); }));
}

TEST_F(BattleJourney, WhoQuitsAtAnyMomentFindsHisCardsAgain) {
  const struct {
    const char* when;
    bool (*is_now)();
  } moments[] = {{"fight", [] { return Battle().fBattlePlayTime > 3; }},
      {"fight is over", [] { return Battle().RoundBattleEnd; }},
      {"set-up", [] { return Battle().PassedCardSetupTime > 0; }}};
  ASSERT_TRUE(MeetsComputer() && player->Tap("AutoButton"));
  for (const auto& [when, is_now] : moments) {
    ASSERT_TRUE(Until(is_now)) << when;
    const std::set<std::string> cards = Cards();
    ASSERT_TRUE(ComesBack()) << when;
    EXPECT_TRUE(std::ranges::includes(Cards(), cards)) << when;  // the next round may have brought more
  }
}

// The fight runs in the client, and the server believes and goes on. Asked for as the maze's page does.
TEST_F(BattleJourney, AMazeGoesOnRoundByRound) {
  constexpr int FirstStage = 101;
  NetworkManager::Instance().CreateBattleZone(BattleZoneType::PVE, FirstStage);
  ASSERT_TRUE(InSetUp());
  int fights = 0;
  while (Battle().m_iBattleRound < 3 && ++fights < 8) {
    PlacesUnit();
    player->program.Tap("TimerSkipButton");
    ASSERT_TRUE(Until([] { return Battle().RoundBattleEnd; }, 100)) << fights;
    ASSERT_TRUE(Until([] { return Battle().m_eCurrentBattleState == BattleGameState::RoundEnd; })) << fights;
    ASSERT_TRUE(InSetUp()) << fights;
  }
  EXPECT_EQ(Battle().m_iBattleRound, 3);
}

// One plays from the south and one from the north, each in a program of his own.
TEST_F(BattleJourney, TwoPlayersSeeTheSameFights) {
  const std::string seen_by_other = folder.At("seen");  // it is there, and empty, as soon as the other waits
  setenv(Servers, patches.VersionFileAddress().c_str(), 1);
  setenv(Seen, seen_by_other.c_str(), 1);
  tests::SecondProgram other("SecondFighter.*");
  for (int tries = 0; tries < 1000 && !std::filesystem::exists(seen_by_other); ++tries)
    tests::Frames(1, 0.02f), usleep(20000);
  EXPECT_TRUE(player->Tap("Battle/Duel") && player->Tap("AutoButton"));
  const std::string seen = WatchesBattle([this] { game.Order("advance 1"); });
  EXPECT_TRUE(other.Ends());
  EXPECT_NE(seen, "");
  std::stringstream others;
  others << std::ifstream(seen_by_other).rdbuf();
  EXPECT_EQ(seen, others.str());
}
TEST(SecondFighter, DISABLED_PlaysToTheEnd) {
  tests::Player player{std::getenv(Servers)};
  ASSERT_TRUE(player.GetsReady() && player.Tap("Battle/Duel"));
  ASSERT_TRUE(player.program.Until([&] { return player.program.Shows("Matching_NEW"); }));
  std::ofstream seen(std::getenv(Seen));
  ASSERT_TRUE(
      player.program.Until([&] { return player.program.Shows("AutoButton"); }, 600) && player.Tap("AutoButton"));
  seen << WatchesBattle([] {});
}

}  // namespace
