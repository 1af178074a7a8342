// Passes random messages to the client, as if the server had sent them. This test is disabled in normal test runs;
// tools/fuzz runs it many times.
#include "app/scene_change_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/random.h"
#include "fuzz/message_generator.h"
#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "net/session_manager.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tests/backend/game_client.h"
#include "tests/journeys/auto_player.h"
#include "tests/journeys/reproducible_run.h"
#include "tests/journeys/touchable_widgets.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/popup_manager.h"

using namespace NetworkVeltrane;
using engine::Device, engine::Input;

namespace {

struct ClientFuzz : tests::BattleJourneyFixture {
  tests::MessageGenerator generator{
      "S2C_", /*rare_ids=*/{PacketId<S2C_Login>, PacketId<S2C_KeyLogin>, PacketId<S2C_CreateGuest>,
          PacketId<S2C_ReLogin>, PacketId<S2C_User_Kick_Out>, PacketId<S2C_Battle_Zone_Create>,
          PacketId<S2C_Battle_Zone_Enter>, PacketId<S2C_Battle_Zone_ReEnter>, PacketId<S2C_Battle_Zone_Exit>,
          PacketId<S2C_Battle_Zone_Giveup>, PacketId<S2C_Battle_Zone_Battle_Result>,
          PacketId<S2C_Battle_Zone_PVPBattle_Result>, PacketId<S2C_Battle_Zone_Error_Notify>}};

  std::optional<tests::ReproducibleRun> reproducible_run;

  void SetUp() override {
    // Removes the listener that makes the test fail when an error is reported, since random messages may cause errors.
    engine::ErrorReported.Clear();
    reproducible_run.emplace(game_server.control_port());
    engine::Random::Seed(static_cast<std::uint64_t>(generator.RandomBelow(1000)));
    game_server.Order(fmt::format("chance {}", generator.RandomBelow(1000)));  // seeds the server's random numbers
    Device::opener = "true";  // a program that does nothing, in place of the browser
    patch_server.SetGameServer(game_server.Address());
    // Collects ids from an account's data, so that the random messages can contain valid ones.
    tests::GameClient other_client(game_server.port());
    other_client.SignIn("other");
    other_client.Send<C2S_User_Load_Data>(0);
    generator.CollectNumbers(other_client.Receive().value());
  }

  // Brings the player to a random place: the tutorial, the lobby, a page or a battle. Plays the tutorial or the battle
  // for a random time. Returns false if the place can't be reached.
  bool GoToRandomPlace() {
    const int place = generator.RandomBelow(8);
    // After "begin 0", new accounts begin with the tutorial. After "begin 65", they have already completed it.
    game_server.Order(place == 0 ? "begin 0" : "begin 65");
    player.reset();
    player.emplace(patch_server.VersionFileAddress());
    if (place == 0) return PlayPartOfTutorial();
    if (!player->EnterLobbyAsNewGuest()) return false;
    const tests::AutoPlayer auto_player{*player, [this] { game_server.Order("advance 1"); }};
    switch (place) {
      case 1: return player->Tap("Tabs/Row/Shop");
      case 2: return auto_player.OpenModePage("Maze", "MazeUI");
      case 3:
        if (!auto_player.OpenModePage("Maze", "MazeUI")) return false;
        auto_player.EnterFirstStage();
        return PlayPartOfBattle(auto_player);
      case 4: return auto_player.OpenModePage("Coop", "CooperationUI");
      case 5:
        if (!auto_player.OpenModePage("Coop", "CooperationUI") || !player->Tap("CooperationUI/Ways/Quick"))
          return false;
        MatchWithComputer();
        return PlayPartOfBattle(auto_player);
      case 6:
        if (!player->Tap("Battle/Duel")) return false;
        MatchWithComputer();
        return PlayPartOfBattle(auto_player);
      default: return true;  // the lobby
    }
  }
  bool PlayPartOfTutorial() {
    if (!player->GetToStartPrompt() || !player->SignInAsGuest()) return false;
    for (int steps = generator.RandomBelow(100); steps > 0; --steps)
      if (!tests::DoNextTutorialStep()) tests::RunFrames(5);
    return true;
  }
  void MatchWithComputer() {
    tests::RunFrames(20);
    game_server.Order("match");
  }
  bool PlayPartOfBattle(const tests::AutoPlayer& auto_player) {
    if (!auto_player.WaitUntil(tests::CanPlaceCards, 120)) return false;
    Battle().battleUI->object().AddChild("auto-play").Add<AutoBattlePlayAgent>();
    auto_player.WaitUntil([&] { return generator.RandomBelow(600) == 0; });
    return true;
  }

  // Lets the client read and handle random messages, as if the server had sent them. Damages a byte in one of 500
  // messages.
  void PassMessagesToClient() {
    FrameReader reader;
    ReceiveQueue queue;
    for (int count = 1 + generator.RandomBelow(12); count > 0; --count) {
      const auto [packet, cpp_code] = generator.Next();
      engine::Log(cpp_code);
      auto frame = Frame(packet);
      if (!frame.empty() && generator.RandomBelow(500) == 0) {
        const int index = generator.RandomBelow(static_cast<int>(frame.size()));
        const int byte = generator.RandomBelow(256);
        engine::Log(fmt::format("with the value {} for byte {}", byte, index));
        frame[index] = static_cast<std::uint8_t>(byte);
      }
      std::ranges::copy(frame, reader.PrepareSpace().begin());
      reader.Received(frame.size());
      engine::Guarded([&] { queue.TakeFrom(reader); });
    }
    while (const auto packet = queue.Next()) engine::Guarded([&] { PacketHandler::Instance().DoAction(*packet); });
  }

  void DragAtRandom() {
    Input::Press({Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
    engine::RunFrame(0.02f);
    Input::Release({Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
  }
  float RandomFraction() { return static_cast<float>(generator.RandomBelow(1000)) / 1000; }

  // Presses random widgets until the lobby is open, which must always be possible. Starts the game again if it quits.
  bool ReturnToLobby() {
    std::string log;  // the presses and restarts, the latest first
    for (int tries = 0, successive_checks_in_lobby = 0; tries < 1000; ++tries) {
      tests::RunFrames(10);
      game_server.Order("advance 1");
      // New players enter their name in CreateNickNamePopup. If this popup is still open after many tries, a random
      // message has opened it for a player who already has a name. Then only a restart closes it.
      const bool is_stuck = UI().CreateNickNamePopup && tries % 300 == 299;
      if (std::exchange(Device::quit_requested, false) || is_stuck) {
        player->program.End();
        player->program.Start();
        log.insert(0, "restart\n");
      }
      successive_checks_in_lobby = InLobby() ? successive_checks_in_lobby + 1 : 0;
      if (successive_checks_in_lobby == 3) return true;
      if (successive_checks_in_lobby) continue;
      if (Input::TakesText()) TypePlayerName();
      if (generator.RandomBelow(4) && tests::DoNextTutorialStep()) continue;
      PressRandomWidget(log);
    }
    ADD_FAILURE() << "the player can't return to the lobby. The last presses, the latest first:\n" << log;
    return false;
  }
  // Presses the Escape key instead if there is no widget, and in a quarter of all other cases.
  void PressRandomWidget(std::string& log) {
    const auto widgets = tests::TouchableWidgets([this] { return RandomFraction(); });
    if (widgets.empty() || generator.RandomBelow(4) == 0) {
      PressEscape();
      return;
    }
    const tests::TouchableWidget& widget = widgets[generator.RandomBelow(static_cast<int>(widgets.size()))];
    log = tests::PathOf(*widget.object) + "\n" + log.substr(0, 2000);
    tests::TapAt(widget.point);
  }
  static void TypePlayerName() {  // replaces the text that the field contains
    for (int i = 0; i < 20; ++i) Input::KeyDown(engine::Key::Backspace);
    Input::KeyUp(engine::Key::Backspace);
    Input::Text("Willow");
  }
  static void PressEscape() {
    Input::KeyDown(engine::Key::Escape);
    engine::RunFrame(0.1f);
    Input::KeyUp(engine::Key::Escape);
  }
  static bool InLobby() {
    return UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading() &&
           SessionManager::Instance().Login.IsSessionConnected() && !Popups().IsAnyOpen();
  }
};

TEST_F(ClientFuzz, DISABLED_RandomMessagesNeitherCrashNorBlockTheClient) {
  for (int round = 0; round < 4; ++round) {
    ASSERT_TRUE(GoToRandomPlace());
    generator.frequent_numbers = {Network().AccountUID};
    for (const auto& player_info : Network().BattleGameUserInfos)
      generator.frequent_numbers.push_back(player_info->UserUAID);
    for (int i = 0; i < 80; ++i) {
      PassMessagesToClient();
      for (int frames = generator.RandomBelow(4); frames >= 0; --frames)
        engine::RunFrame(0.01f + 0.3f * RandomFraction());
      if (generator.RandomBelow(4) == 0) DragAtRandom();
      if (i % 2) game_server.Order("advance 1");
    }
    ASSERT_TRUE(ReturnToLobby());
  }
  player->program.End();
  player->program.Start();
  EXPECT_TRUE(ReturnToLobby()) << "after a restart";
}

}  // namespace
