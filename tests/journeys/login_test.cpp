#include "backend/patch/patch_server.h"
#include "core/system_language.h"
#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/unicode.h"
#include "net/network_manager.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "ui/popup_manager.h"

// Starts a patch server, a game server and a newly installed game, and waits until the game shows "touch to start".
struct LoginJourney : testing::Test {
  tests::TemporaryFolder server_folder;
  std::optional<tests::GameServer> game_server{std::in_place, server_folder.At("accounts")};
  backend::PatchServer patch_server{tests::PatchFolder()};
  std::optional<tests::Player> player;

  void SetUp() override {
    patch_server.SetGameServer(game_server->Address());
    player.emplace(patch_server.VersionFileAddress());
    ASSERT_TRUE(player->GetToStartPrompt());
  }
};

TEST_F(LoginJourney, ANewGuestReachesTheLobbyAndIsRecognizedAfterARestart) {
  ASSERT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  // The ids of the packets that the server has received: time synchronization, the sign-in, the device's push token, a
  // request for the server's time, and one for the account's data.
  EXPECT_TRUE(game_server->Order("received").starts_with("3/7 2/8 2/14 3/144 3/1 "));
  const int account_id = Network().AccountUID;
  EXPECT_NE(account_id, 0);

  player->program.End();
  const int port = game_server->port();
  game_server.reset();
  game_server.emplace(server_folder.At("accounts"), port);
  player->program.Start();
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
  EXPECT_EQ(Network().AccountUID, account_id);
}

TEST_F(LoginJourney, AGuestCanSignInInAWideWindow) {
  const Vector2 usual_size = engine::Device::screen;
  const auto resize = [](Vector2 size) {
    engine::Device::screen = size;
    engine::Device::safe_area = {0, 0, size.x, size.y};
  };
  resize({1920, 1080});
  tests::RunFrames(5, 0.02f);
  EXPECT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  resize(usual_size);
}

TEST_F(LoginJourney, ASignInWithAProviderIsRememberedAfterARestart) {
  ASSERT_TRUE(player->Tap("TouchStartEventButton") && player->Tap("GoogleLoginBtn"));
  ASSERT_TRUE(player->Tap("ServiceTermsPopup/Paper/AllAgree") && player->WaitForLobby());
  const int account_id = Network().AccountUID;
  player->program.End();
  player->program.Start();
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
  EXPECT_EQ(Network().AccountUID, account_id);
}

TEST_F(LoginJourney, AGuestUnknownToTheServerCanCreateANewAccount) {
  ASSERT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  player->program.End();
  const int port = game_server->port();
  game_server.reset();
  game_server.emplace(server_folder.At("no accounts"), port);
  player->program.Start();
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn")) << "the game must report that the login has failed";
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->Tap("GuestLoginBtn"));
  ASSERT_TRUE(player->Tap("GuestLoginNotice/Panel/Ok") && player->Tap("CommonPopup/btn_2_ok"));
  EXPECT_TRUE(player->Tap("ServiceTermsPopup/Paper/AllAgree") && player->WaitForLobby());
}

// The refusal of an account can be temporary. If the game replaced a refused account with a new one, the player would
// lose the old account.
TEST_F(LoginJourney, ARefusedGuestAccountIsNotReplacedWithoutAsking) {
  ASSERT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  const int account_id = Network().AccountUID;
  player->program.End();
  game_server->Order("refuse 5");  // refuses all sign-ins, with 5 as the reason
  player->program.Start();
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->Tap("SystemPopup/OkBtn"));
  game_server->Order("refuse 0");  // accepts sign-ins again
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->Tap("GoogleLoginBtn"));
  ASSERT_TRUE(player->Tap("CommonPopup/btn_2_cancel"));
  player->program.End();
  player->program.Start();
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
  EXPECT_EQ(Network().AccountUID, account_id);
}

TEST_F(LoginJourney, ALostConnectionIsReportedAndLeadsBackToTheStart) {
  ASSERT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  const int port = game_server->port();
  game_server.reset();
  tests::Program& program = player->program;
  ASSERT_TRUE(program.WaitUntil([&] { return program.Shows("SystemPopup"); }));
  EXPECT_EQ(program.Text("SystemPopup/SystemText"), "서버와 연결이 끊어졌습니다.");
  program.Tap("SystemPopup/OkBtn");
  game_server.emplace(server_folder.At("accounts"), port);
  EXPECT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
}

TEST_F(LoginJourney, ARedirectedGuestReachesTheLobby) {
  const std::string second_port = game_server->Order("listen");
  game_server->Order("redirect 127.0.0.1:" + second_port);
  ASSERT_TRUE(player->SignInAsGuest() && player->WaitForLobby());
  EXPECT_FALSE(player->program.Shows("SystemPopup"));
}

// Checks the login, the popups of the first day, and the mail.
TEST(LanguageJourney, EnglishPlayersSeeNoKoreanTexts) {
  const engine::Finally restore_language{{[] { engine::Device::language = static_cast<int>(SystemLanguage::Korean); }}};
  engine::Device::language = static_cast<int>(SystemLanguage::English);
  const tests::TemporaryFolder server_folder;
  const tests::GameServer game_server{server_folder.At("accounts")};
  backend::PatchServer patch_server{tests::PatchFolder()};
  patch_server.SetGameServer(game_server.Address());
  // Makes a download fail. The game reports this with built-in texts, because it has no content yet.
  patch_server.SimulateTrouble("fail PatchURL.json");
  tests::Player player(patch_server.VersionFileAddress());
  // Fails the test if a Korean text is on the screen. A text counts as Korean if it contains a letter that has no upper
  // and lower case. Always returns true, so that steps joined with && can include this check.
  const auto check_texts = [] {
    SceneObject::Root().EachInChildren<engine::Label>([](const engine::Label& label) {
      if (label.shown() && std::ranges::any_of(engine::ToUtf32(*label.text), engine::IsCaselessLetter))
        ADD_FAILURE() << label.object().name << " of " << label.object().parent()->name << ": " << *label.text;
    });
    return true;
  };
  ASSERT_TRUE(player.program.WaitUntil([&] { return player.program.Shows("CommonPopup"); }) && check_texts());
  patch_server.SimulateTrouble("none");
  ASSERT_TRUE(player.Tap("CommonPopup/btn_1_ok"));
  tests::RunFrames(10);  // until the popup has closed
  ASSERT_TRUE(
      player.GetToStartPrompt() && check_texts() && player.Tap("TouchStartEventButton") && player.Tap("GuestLoginBtn"));
  ASSERT_TRUE(check_texts() && player.Tap("GuestLoginNotice/Panel/Ok"));
  ASSERT_TRUE(player.Tap("ServiceTermsPopup/Paper/AllAgree") && player.WaitForLobby());
  for (int i = 0; i < 12; ++i) {
    tests::RunFrames(20, 0.05f);
    check_texts();
    Popups().CloseLastPopup();
  }
  ASSERT_TRUE(player.CloseAutomaticPopups() && player.Tap("Sides/Mail"));
  tests::RunFrames(20, 0.05f);
  check_texts();
}
