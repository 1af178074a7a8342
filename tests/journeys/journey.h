#pragma once
#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

namespace tests {

// A test that begins with a new player in the lobby. It has a game server and a patch server of its own.
struct Journey : testing::Test {
  explicit Journey(const std::vector<std::string>& game_server_options = {})
      : game(folder.At("accounts"), 0, game_server_options) {}

  const TemporaryFolder folder;
  GameServer game;
  backend::PatchServer patches{PackedFolder()};
  std::optional<Player> player;

  void SetUp() override {
    StartOnNewDevice();
    ASSERT_TRUE(player->GetsReady());
  }
  void StartOnNewDevice() {
    patches.SetGameServer(game.Address());
    player.emplace(patches.VersionFileAddress());
    player->program.at_each_second = [this] { game.WaitForAnswers(); };
  }
  // Quits the program on any screen, starts it again, and touches its start screen, which signs the player in.
  bool RestartsAndSignsIn() {
    player->program.End();
    player->program.Start();
    return player->GetsToPrompt() && player->Tap("TouchStartEventButton");
  }
  bool RestartsToLobby() { return RestartsAndSignsIn() && player->GetsToLobby(); }
};

}  // namespace tests
