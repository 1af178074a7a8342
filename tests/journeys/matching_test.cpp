#include "core/sound_manager.h"
#include "net/network_manager.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/second_program.h"

static constexpr const char* Servers = "SECOND_PLAYER_SERVERS";  // environment variable of the second program

static bool IsMatched(tests::Player& player) {
  return player.program.Until([] { return Network().BattleGameUserInfos.size() == 2; }, 300) &&
         Network().BattleZoneType == BattleZoneType::PVP_Matching;
}

struct MatchingJourney : tests::Journey {};

TEST_F(MatchingJourney, TwoPlayersMeetOrGiveUpWaiting) {
  ASSERT_TRUE(player->Tap("Battle/Duel") && player->Tap("Matching_NEW/Cancel"));
  ASSERT_TRUE(player->program.Until([&] { return !player->program.Shows("Matching_NEW"); }));
  EXPECT_EQ(Network().BattleMatchingID, 0);
  tests::Frames(30, 0.05f);
  const auto music = [] { return Sounds().BGMAudioSource->clip->name(); };
  EXPECT_EQ(music(), "LobbyMusic");

  const auto waits = [&] { return player->program.Shows("Matching_NEW"); };
  ASSERT_TRUE(player->Tap("Battle/Duel") && player->program.Until(waits));
  game.Order("move 127.0.0.1:" + game.Order("listen"));
  EXPECT_TRUE(player->program.Until([&] { return !waits(); })) << "the next server does not know that they wait";
  tests::Frames(30, 0.05f);
  EXPECT_EQ(music(), "LobbyMusic");

  ASSERT_TRUE(player->Tap("Battle/Duel") && player->program.Until(waits));
  setenv(Servers, patches.VersionFileAddress().c_str(), 1);
  tests::SecondProgram other("SecondPlayer.*");
  EXPECT_TRUE(other.Waits() && IsMatched(*player));
  EXPECT_TRUE(other.Ends());
}

// The second player of the test above, who is matched at once because the first one waits.
TEST(SecondPlayer, DISABLED_IsMatchedAtOnce) {
  tests::Player player{std::getenv(Servers)};
  ASSERT_TRUE(player.GetsReady() && player.Tap("Battle/Duel"));
  EXPECT_TRUE(IsMatched(player));
  tests::SecondProgram::AwaitNextSecond();
  EXPECT_TRUE(player.program.Until([&] { return !player.program.Shows("Matching_NEW"); }, 5));
}
