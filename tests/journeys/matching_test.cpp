#include "core/sound_manager.h"
#include "net/network_manager.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/second_process.h"

static bool WaitForMatch(tests::Player& player) {
  return player.program.WaitUntil([] { return Network().BattleGameUserInfos.size() == 2; }, 300) &&
         Network().BattleZoneType == BattleZoneType::PVP_Matching;
}

struct MatchingJourney : tests::Journey {};

TEST_F(MatchingJourney, MatchmakingEndsOnCancelServerChangeOrMatch) {
  // The player cancels.
  ASSERT_TRUE(player->Tap("Battle/Duel") && player->Tap("Matching_NEW/Cancel"));
  ASSERT_TRUE(player->program.WaitUntil([&] { return !player->program.Shows("Matching_NEW"); }));
  EXPECT_EQ(Network().BattleMatchingID, 0);
  tests::RunFrames(30, 0.05f);
  const auto music = [] { return Sounds().BGMAudioSource->clip->name(); };
  EXPECT_EQ(music(), "LobbyMusic");

  // The player is moved to another port of the server.
  const auto is_waiting = [&] { return player->program.Shows("Matching_NEW"); };
  ASSERT_TRUE(player->Tap("Battle/Duel") && player->program.WaitUntil(is_waiting));
  const std::string new_port = game_server.Order("listen");
  game_server.Order("move 127.0.0.1:" + new_port);
  EXPECT_TRUE(player->program.WaitUntil([&] { return !is_waiting(); }))
      << "the client has moved to another server, which isn't searching for an opponent, so it must stop waiting";
  tests::RunFrames(30, 0.05f);
  EXPECT_EQ(music(), "LobbyMusic");

  // An opponent is found.
  ASSERT_TRUE(player->Tap("Battle/Duel") && player->program.WaitUntil(is_waiting));
  setenv(tests::VersionFileVariable, patch_server.VersionFileAddress().c_str(), 1);
  tests::SecondProcess second_player("SecondPlayer.*");
  EXPECT_TRUE(second_player.WaitForPause() && WaitForMatch(*player));
  EXPECT_TRUE(second_player.RunToEnd());
}

// The test above runs this test in a second process, while the player of the first process is already waiting for an
// opponent.
TEST(SecondPlayer, DISABLED_IsMatchedAtOnce) {
  tests::Player player{std::getenv(tests::VersionFileVariable)};
  ASSERT_TRUE(player.EnterLobbyAsNewGuest() && player.Tap("Battle/Duel"));
  EXPECT_TRUE(WaitForMatch(player));
  tests::SecondProcess::Pause();
  EXPECT_TRUE(player.program.WaitUntil([&] { return !player.program.Shows("Matching_NEW"); }, 5));
}
