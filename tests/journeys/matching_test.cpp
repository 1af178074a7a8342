#include <sys/wait.h>
#include <unistd.h>

#include "backend/patch/patch_server.h"
#include "net/network_manager.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

using NetworkVeltrane::NetworkManager;

static constexpr const char* Servers = "SECOND_PLAYER_SERVERS";  // in the environment of the second program

static bool IsReady(tests::Player& player) {
  return player.GetsToPrompt() && player.ChoosesGuest() && player.GetsToLobby() && player.Rests();
}

static bool IsMatched(tests::Player& player) {
  return player.program.Until([] { return NetworkManager::Instance().BattleGameUserInfos.size() == 2; }, 300) &&
         NetworkManager::Instance().BattleZoneType == BattleZoneType::PVP_Matching;
}

TEST(MatchingJourney, TwoPlayersMeetOrGiveUpWaiting) {
  const tests::Folder folder;
  const tests::GameServer game{folder.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  patches.SetGameServer(game.Address());
  tests::Player player{patches.VersionFileAddress()};
  ASSERT_TRUE(IsReady(player));

  ASSERT_TRUE(player.Tap("Battle/Duel") && player.Tap("Matching_NEW/Cancel"));
  ASSERT_TRUE(player.program.Until([&] { return !player.program.Shows("Matching_NEW"); }));
  EXPECT_EQ(NetworkManager::Instance().BattleMatchingID, 0);
  tests::Frames(30, 0.05f);

  const auto waits = [&] { return player.program.Shows("Matching_NEW"); };
  ASSERT_TRUE(player.Tap("Battle/Duel") && player.program.Until(waits));
  game.Order("move 127.0.0.1:" + game.Order("listen"));
  EXPECT_TRUE(player.program.Until([&] { return !waits(); })) << "the next server does not know that they wait";
  tests::Frames(30, 0.05f);

  ASSERT_TRUE(player.Tap("Battle/Duel") && player.program.Until(waits));
  const int second = fork();
  if (second == 0) {
    setenv(Servers, patches.VersionFileAddress().c_str(), 1);
    for (const char* shard : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(shard);
    execl("/proc/self/exe", "tests", "--gtest_filter=SecondPlayer.*", "--gtest_also_run_disabled_tests", nullptr);
    _exit(127);
  }
  EXPECT_TRUE(IsMatched(player));
  int status = -1;
  waitpid(second, &status, 0);
  EXPECT_EQ(status, 0) << "the second player";
}

// The other program of the test above. It is matched at once, since somebody waits.
TEST(SecondPlayer, DISABLED_IsMatchedAtOnce) {
  tests::Player player{std::getenv(Servers)};
  ASSERT_TRUE(IsReady(player) && player.Tap("Battle/Duel"));
  EXPECT_TRUE(IsMatched(player));
  EXPECT_TRUE(player.program.Until([&] { return !player.program.Shows("Matching_NEW"); }, 5));
}
