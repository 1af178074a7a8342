#include "backend/patch/patch_server.h"
#include "core/system_language.h"
#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/unicode.h"
#include "net/network_manager.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "ui/popup_manager.h"

// A player on an empty device, the patch server, and a game server.
struct LoginJourney : testing::Test {
  tests::Folder server;
  std::optional<tests::GameServer> game{std::in_place, server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::optional<tests::Player> player;

  void SetUp() override {
    patches.SetGameServer(game->Address());
    player.emplace(patches.VersionFileAddress());
    ASSERT_TRUE(player->GetsToPrompt());
  }
};

TEST_F(LoginJourney, ANewGuestComesToTheLobbyAndIsKnownAgain) {
  ASSERT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  // The requests for the clock, the sign-in, the push token and the account.
  EXPECT_TRUE(game->Order("received").starts_with("3/7 2/8 2/14 3/1 "));
  const int account = Network().AccountUID;
  EXPECT_NE(account, 0);

  player->program.End();
  const int port = game->port();
  game.reset();
  game.emplace(server.At("accounts"), port);
  player->program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
  EXPECT_EQ(Network().AccountUID, account);
}

TEST_F(LoginJourney, AWindowThatIsWiderThanHighHasRoomForAllWaysToSignIn) {
  const Vector2 usual = engine::Device::screen;
  const auto resize = [](Vector2 to) {
    engine::Device::screen = to;
    engine::Device::safe_area = {0, 0, to.x, to.y};
  };
  resize({1920, 1080});
  tests::Frames(5, 0.02f);
  EXPECT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  resize(usual);
}

TEST_F(LoginJourney, WhoSignedInWithAProviderNeedNotDoSoAgain) {
  ASSERT_TRUE(player->Tap("TouchStartEventButton") && player->Tap("GoogleLoginBtn"));
  ASSERT_TRUE(player->Tap("ServiceTermsPopup/Paper/AllAgree") && player->GetsToLobby());
  const int account = Network().AccountUID;
  player->program.End();
  player->program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
  EXPECT_EQ(Network().AccountUID, account);
}

TEST_F(LoginJourney, AGuestWhomTheServerForgotMayBeginAnew) {
  ASSERT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  player->program.End();
  const int port = game->port();
  game.reset();
  game.emplace(server.At("no accounts"), port);
  player->program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn")) << "the login fails";
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->Tap("GuestLoginBtn"));
  ASSERT_TRUE(player->Tap("GuestLoginNotice/Panel/Ok") && player->Tap("CommonPopup/btn_2_ok"));
  EXPECT_TRUE(player->Tap("ServiceTermsPopup/Paper/AllAgree") && player->GetsToLobby());
}

// The server may refuse a guest for a moment only, but a new account would replace the old one for good.
TEST_F(LoginJourney, ARefusedGuestIsNotReplacedUnasked) {
  ASSERT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  const int account = Network().AccountUID;
  player->program.End();
  game->Order("refuse 5");
  player->program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->Tap("SystemPopup/OkBtn"));
  game->Order("refuse 0");
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->Tap("GoogleLoginBtn"));
  ASSERT_TRUE(player->Tap("CommonPopup/btn_2_cancel"));
  player->program.End();
  player->program.Start();
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
  EXPECT_EQ(Network().AccountUID, account);
}

TEST_F(LoginJourney, ALostServerIsToldAndLeadsBackToTheStart) {
  ASSERT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  const int port = game->port();
  game.reset();
  tests::Program& program = player->program;
  ASSERT_TRUE(program.Until([&] { return program.Shows("SystemPopup"); }));
  EXPECT_EQ(program.Text("SystemPopup/SystemText"), "서버와 연결이 끊어졌습니다.");
  program.Tap("SystemPopup/OkBtn");
  game.emplace(server.At("accounts"), port);
  EXPECT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
}

TEST_F(LoginJourney, AServerSendsThePlayerOnAndTheNextOneKnowsThem) {
  const std::string next = game->Order("listen");
  game->Order("redirect " + (next.find(':') == next.npos ? "127.0.0.1:" + next : next));
  ASSERT_TRUE(player->ChoosesGuest() && player->GetsToLobby());
  EXPECT_FALSE(player->program.Shows("SystemPopup"));
}

// Checks the login, the popups of the first day, and the mail.
TEST(LanguageJourney, EnglishPlayersReadNoKorean) {
  const engine::Finally done{{[] { engine::Device::language = static_cast<int>(SystemLanguage::Korean); }}};
  engine::Device::language = static_cast<int>(SystemLanguage::English);
  const tests::Folder server;
  const tests::GameServer game{server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  patches.SetGameServer(game.Address());
  patches.SimulateTrouble("fail PatchURL.json");  // the game reports this before it has any content
  tests::Player player(patches.VersionFileAddress());
  const auto read = [] {
    SceneObject::Root().EachInChildren<engine::Label>([](const engine::Label& label) {
      if (label.shown() && std::ranges::any_of(engine::ToUtf32(*label.text), engine::IsCaselessLetter))
        ADD_FAILURE() << label.object().name << " of " << label.object().parent()->name << ": " << *label.text;
    });
    return true;
  };
  ASSERT_TRUE(player.program.Until([&] { return player.program.Shows("CommonPopup"); }) && read());
  patches.SimulateTrouble("none");
  ASSERT_TRUE(player.Tap("CommonPopup/btn_1_ok"));
  tests::Frames(10);  // until the popup has closed
  ASSERT_TRUE(player.GetsToPrompt() && read() && player.Tap("TouchStartEventButton") && player.Tap("GuestLoginBtn"));
  ASSERT_TRUE(read() && player.Tap("GuestLoginNotice/Panel/Ok"));
  ASSERT_TRUE(player.Tap("ServiceTermsPopup/Paper/AllAgree") && player.GetsToLobby());
  for (int i = 0; i < 12; ++i) {
    tests::Frames(20, 0.05f);
    read();
    Popups().CloseLastPopup();
  }
  ASSERT_TRUE(player.ClosesFirstDayPopups() && player.Tap("Sides/Mail"));
  tests::Frames(20, 0.05f);
  read();
}
