#pragma once
#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

namespace tests {

// A test that begins with a new player in the lobby, and has its own game server and patch server.
struct Journey : testing::Test {
  explicit Journey(const std::vector<std::string>& game_server_options = {})
      : game_server(folder.At("accounts"), 0, game_server_options) {}

  const TemporaryFolder folder;
  GameServer game_server;
  backend::PatchServer patch_server{PatchFolder()};
  std::optional<Player> player;

  void SetUp() override {
    StartOnNewDevice();
    ASSERT_TRUE(player->EnterLobbyAsNewGuest());
  }
  void StartOnNewDevice() {
    patch_server.SetGameServer(game_server.Address());
    player.emplace(patch_server.VersionFileAddress());
    // Otherwise, a slow server could use up the time limit of Program::WaitUntil.
    player->program.at_each_second = [this] { game_server.WaitForAnswers(); };
  }
  // Quits the program, starts it again, and touches its start screen, which signs the player in.
  bool RestartAndSignIn() {
    player->program.End();
    player->program.Start();
    return player->GetToStartPrompt() && player->Tap("TouchStartEventButton");
  }
  bool RestartToLobby() { return RestartAndSignIn() && player->WaitForLobby(); }
};

}  // namespace tests
