#include "backend/patch/patch_server.h"
#include "engine/scenes.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "tests/game_server.h"
#include "tests/journeys/program.h"
#include "ui/ui_manager.h"

// A player on an empty device, the patch server, and a game server.
struct LoginJourney : testing::Test {
  tests::Folder server;
  tests::GameServer game{server.At("accounts.json")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::unique_ptr<tests::Program> program;

  void SetUp() override {
    patches.SetGameServer(game.Address());
    program = std::make_unique<tests::Program>(patches.VersionFileAddress());
  }

  bool GetsToPrompt() {
    program->Until([&] { return program->Shows("CommonPopup") || program->Shows("TouchStartText"); });
    if (program->Shows("CommonPopup")) program->Tap("CommonPopup/btn_1_ok");
    return program->Until([&] { return program->Shows("TouchStartText"); }, 120);
  }
  bool GetsToLobby() {
    return program->Until(
        [] {
          return engine::Scenes::ActiveName() == "LobbyScene" &&
                 UIManager::Instance().CurrentSceneFadeOutState == SceneFadeOutState::Complete;
        },
        120);
  }
  void TouchAndChooseGuest() {
    program->Tap("TouchStartEventButton");
    ASSERT_TRUE(program->Until([&] { return program->Shows("SocialLoginObject"); }));
    program->Tap("GuestLoginBtn");
    program->Tap("GuestLoginNotice/Panel/Ok");
    ASSERT_TRUE(program->Until([&] { return program->Shows("ServiceTermsPopup"); }));
    program->Tap("AllAgree");
  }
};

TEST_F(LoginJourney, ANewGuestComesToTheLobbyAndIsKnownAgain) {
  ASSERT_TRUE(GetsToPrompt());
  TouchAndChooseGuest();
  ASSERT_TRUE(GetsToLobby());
  const int account = NetworkVeltrane::NetworkManager::Instance().AccountUID;
  EXPECT_NE(account, 0);

  program->End();
  program->Start();
  ASSERT_TRUE(GetsToPrompt());
  program->Tap("TouchStartEventButton");
  ASSERT_TRUE(GetsToLobby());
  EXPECT_EQ(NetworkVeltrane::NetworkManager::Instance().AccountUID, account);
}

TEST_F(LoginJourney, ALostConnectionIsToldAndLeadsBackToTheStart) {
  ASSERT_TRUE(GetsToPrompt());
  TouchAndChooseGuest();
  ASSERT_TRUE(GetsToLobby());
  game.Order("cut");
  ASSERT_TRUE(program->Until([&] { return program->Shows("SystemPopup") || program->Shows("CommonPopup"); }));
  const std::string popup = program->Shows("SystemPopup") ? "SystemPopup" : "CommonPopup";
  EXPECT_EQ(program->Text(popup == "SystemPopup" ? "SystemPopup/SystemText" : "CommonPopup/Msg"),
            "서버와 연결이 끊어졌습니다.");
  program->Tap(popup == "SystemPopup" ? "SystemPopup/OkBtn" : "CommonPopup/btn_1_ok");
  ASSERT_TRUE(GetsToPrompt());
  program->Tap("TouchStartEventButton");
  EXPECT_TRUE(GetsToLobby());
}

TEST_F(LoginJourney, AServerSendsThePlayerOnAndTheNextOneKnowsThem) {
  const std::string next = game.Order("listen");
  game.Order("redirect " + (next.find(':') == next.npos ? "127.0.0.1:" + next : next));
  ASSERT_TRUE(GetsToPrompt());
  TouchAndChooseGuest();
  ASSERT_TRUE(GetsToLobby());
  EXPECT_FALSE(program->Shows("SystemPopup"));
}
