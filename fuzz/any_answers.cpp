// Fuzzes the client: the server sends it random messages. tools/fuzz runs this many times.
#include "app/scene_change_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/random.h"
#include "fuzz/any_message.h"
#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "net/session_manager.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tests/backend/game_client.h"
#include "tests/journeys/auto_player.h"
#include "tests/journeys/steady.h"
#include "tests/journeys/touchable_widgets.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/popup_manager.h"

using namespace NetworkVeltrane;
using engine::Device, engine::Input;

namespace {

struct AnyAnswers : tests::BattleJourney {
  tests::AnyMessage any{
      "S2C_", {PacketId<S2C_Login>, PacketId<S2C_KeyLogin>, PacketId<S2C_CreateGuest>, PacketId<S2C_ReLogin>,
                  PacketId<S2C_User_Kick_Out>, PacketId<S2C_Battle_Zone_Create>, PacketId<S2C_Battle_Zone_Enter>,
                  PacketId<S2C_Battle_Zone_ReEnter>, PacketId<S2C_Battle_Zone_Exit>, PacketId<S2C_Battle_Zone_Giveup>,
                  PacketId<S2C_Battle_Zone_Battle_Result>, PacketId<S2C_Battle_Zone_PVPBattle_Result>,
                  PacketId<S2C_Battle_Zone_Error_Notify>}};

  std::optional<tests::ReproducibleRun> steady;

  void SetUp() override {
    engine::reported.Clear();  // exceptions that end a callback are allowed here
    steady.emplace(game.control_port());
    engine::Random::Seed(static_cast<std::uint64_t>(any.RandomBelow(1000)));
    game.Order(fmt::format("chance {}", any.RandomBelow(1000)));
    Device::opener = "true";  // a program that does nothing, in place of the browser
    patches.SetGameServer(game.Address());
    tests::GameClient other(game.port());
    other.SignIn("other");
    other.Send<C2S_User_Load_Data>(0);
    any.CollectNumbers(other.Receive().value());
  }

  // Brings the client to a random part of the game, and to a random moment in it.
  bool GoesToRandomPlace() {
    const int place = any.RandomBelow(8);
    game.Order(place ? "begin 65" : "begin 0");  // 0 leads to a newcomer's lessons
    player.reset();
    player.emplace(patches.VersionFileAddress());
    if (place == 0) {
      if (!player->GetsToPrompt() || !player->ChoosesGuest()) return false;
      for (int steps = any.RandomBelow(100); steps > 0; --steps) {
        if (!(tests::DoNextTutorialStep())) {
          tests::Frames(5);
        }
      }
      return true;
    }
    if (!player->GetsReady()) return false;
    const tests::AutoPlayer person{*player, [this] { game.Order("advance 1"); }};
    const auto is_matched = [&] {
      tests::Frames(20);
      game.Order("match");
      return true;
    };
    const auto fights = [&] {
      if (!person.WaitUntil(tests::CanPlaceCards, 120)) return false;
      Battle().battleUI->object().AddChild("hand").Add<AutoBattlePlayAgent>();
      person.WaitUntil([&] { return any.RandomBelow(600) == 0; });
      return true;
    };
    switch (place) {
      case 1: return player->Tap("Tabs/Row/Shop");
      case 2: return person.Opens("Maze", "MazeUI");
      case 3: return person.Opens("Maze", "MazeUI") && (person.EntersFirstStage(), fights());
      case 4: return person.Opens("Coop", "CooperationUI");
      case 5:
        return person.Opens("Coop", "CooperationUI") && player->Tap("CooperationUI/Ways/Quick") && is_matched() &&
               fights();
      case 6: return player->Tap("Battle/Duel") && is_matched() && fights();
      default: return true;
    }
  }

  // Passes random messages to the client through the connection's own reader. Now and then, a byte of one is damaged.
  void SendMessages() {
    FrameReader reader;
    ReceiveQueue queue;
    for (int count = 1 + any.RandomBelow(12); count > 0; --count) {
      const auto [packet, code] = any.Next();
      engine::Log(code);
      auto frame = Frame(packet);
      if (!frame.empty() && any.RandomBelow(500) == 0) {
        const int at = any.RandomBelow(static_cast<int>(frame.size())), byte = any.RandomBelow(256);
        engine::Log(fmt::format("with {} at {}", byte, at));
        frame[at] = static_cast<std::uint8_t>(byte);
      }
      std::ranges::copy(frame, reader.PrepareSpace().begin());
      reader.Received(frame.size());
      engine::Guarded([&] { queue.TakeFrom(reader); });
    }
    while (const auto packet = queue.Next()) engine::Guarded([&] { PacketHandler::Instance().DoAction(*packet); });
  }

  void TapsAnywhere() {
    Input::Press({Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
    engine::RunFrame(0.02f);
    Input::Release({Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
  }
  float RandomFraction() { return static_cast<float>(any.RandomBelow(1000)) / 1000; }

  // Presses whatever is there until the lobby stands open. That must always be possible, but may take a restart.
  bool ReturnsToLobby() {
    std::string pressed;
    for (int tries = 0, rests = 0; tries < 1000; ++tries) {
      tests::Frames(10);
      game.Order("advance 1");
      // A random answer can ask for a name although the server has one already. That question never ends.
      const bool tired = UI().CreateNickNamePopup && tries % 300 == 299;
      if (std::exchange(Device::quit_requested, false) || tired) {
        player->program.End();
        player->program.Start();
        pressed += "restart ";
      }
      rests = InLobby() ? rests + 1 : 0;
      if (rests == 3) return true;
      if (rests) continue;
      if (Input::TakesText()) {  // the player's name
        for (int i = 0; i < 20; ++i) Input::KeyDown(engine::Key::Backspace);
        Input::KeyUp(engine::Key::Backspace);
        Input::Text("Willow");
      }
      if (any.RandomBelow(4) && tests::DoNextTutorialStep()) continue;
      const auto places = tests::TouchableWidgets([this] { return RandomFraction(); });
      if (places.empty() || any.RandomBelow(4) == 0) {
        Input::KeyDown(engine::Key::Escape);
        engine::RunFrame(0.1f);
        Input::KeyUp(engine::Key::Escape);
      } else {
        const tests::Place& place = places[any.RandomBelow(static_cast<int>(places.size()))];
        pressed = tests::PathOf(*place.object) + "\n" + pressed.substr(0, 2000);
        tests::PressAt(place.at);
      }
    }
    ADD_FAILURE() << "no way out; pressed last:\n" << pressed;
    return false;
  }
  static bool InLobby() {
    return UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading() &&
           SessionManager::Instance().Login.IsSessionConnected() && !Popups().IsAnyOpen();
  }
};

TEST_F(AnyAnswers, DISABLED_EndNothing) {
  for (int stay = 0; stay < 4; ++stay) {
    ASSERT_TRUE(GoesToRandomPlace());
    any.about = {Network().AccountUID};
    for (const auto& fighter : Network().BattleGameUserInfos) any.about.push_back(fighter->UserUAID);
    for (int i = 0; i < 80; ++i) {
      SendMessages();
      for (int frames = any.RandomBelow(4); frames >= 0; --frames) engine::RunFrame(0.01f + 0.3f * RandomFraction());
      if (any.RandomBelow(4) == 0) TapsAnywhere();
      if (i % 2) game.Order("advance 1");
    }
    ASSERT_TRUE(ReturnsToLobby());
  }
  player->program.End();
  player->program.Start();
  EXPECT_TRUE(ReturnsToLobby()) << "after a new start";
}

}  // namespace
