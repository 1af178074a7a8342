#pragma once
#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

namespace tests {

// A new player in the lobby, and servers that nobody else uses.
struct Journey : testing::Test {
  explicit Journey(const std::vector<std::string>& game_options = {}) : game(folder.At("accounts"), 0, game_options) {}

  const Folder folder;
  GameServer game;
  backend::PatchServer patches{PackedFolder()};
  std::optional<Player> player;

  void SetUp() override {
    GetsDevice();
    ASSERT_TRUE(player->GetsReady());
  }
  void GetsDevice() {
    patches.SetGameServer(game.Address());
    player.emplace(patches.VersionFileAddress());
    player->program.at_each_second = [this] { game.Answers(); };
  }
  // His game ends wherever it is, and he starts it again.
  bool StartsAgain() {
    player->program.End();
    player->program.Start();
    return player->GetsToPrompt() && player->Tap("TouchStartEventButton");
  }
  bool SignsInAgain() { return StartsAgain() && player->GetsToLobby(); }
};

}  // namespace tests
