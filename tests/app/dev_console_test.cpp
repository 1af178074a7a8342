#include "app/dev_console.h"
#include "engine/assets.h"
#include "engine/input.h"
#include "engine/preferences.h"
#include "net/packet_handler.h"
#include "protocol/profile_generated.h"
#include "tests/support.h"

using Console::DevConsole;

struct DevConsoleTest : testing::Test {
  tests::Scene scene;
  Ref<SceneObject> console_object =
      &engine::Resources::Load("UI/DevConsole", engine::AssetKind::Template)->AsTemplate().Instantiate(*scene);
  DevConsole& console = *console_object->Get<DevConsole>();

  void SetUp() override { tests::RunFrames(1); }
  void TearDown() override { console.object().Destroy(); }

  std::string Answer(const std::string& line) {
    const std::string before = *console._consoleText->text;
    console.ParseInput(line);
    return console._consoleText->text->substr(before.size());
  }
};

TEST_F(DevConsoleTest, PrintsAnAnswerToEveryTypedLine) {
  engine::Preferences::SetInt("money", 7);
  const std::pair<const char*, std::string> cases[] = {
      {"help nothing", DevConsole::NotRecognized + "\n"},
      {"help get int", DevConsole::ParametersAmount + "\n"},
      {"HELP", DevConsole::NotRecognized + "\n"},
      {"   ", DevConsole::NotRecognized + "\n"},
      {"get  int money", DevConsole::ParametersAmount + "\n"},  // the second space adds an empty parameter
      {"get bool money", DevConsole::TypeNotSupported + "\n"},
      {"get INT money", "<color=#ffcc00>returned value -></color> 7\n"},
      {"net", DevConsole::TypeNotSupported + "\n"},
      // The console really shows "{RequiredColor}" instead of a colour.
      {"net card 0", "<color={RequiredColor}> Sended </color> : /card 0\n"},
      {"loadScene 99", DevConsole::SceneNotFound + "\n"},
      {"loadScene Nowhere", DevConsole::SceneNotFound + "\n"},
  };
  for (const auto& [line, answer] : cases) EXPECT_EQ(Answer(line), answer) << line;
  EXPECT_NE(
      Answer("help").find("1) help\n2) get\n3) net\n4) loadScene\n5) sceneList\n6) @\n7) clear\n"), std::string::npos);
  EXPECT_TRUE(Answer("help clear").ends_with("<b>Example</b>\nclear\n\n"));
  console.ParseInput("clear");
  EXPECT_TRUE(console._consoleText->text->ends_with("\n \n \n \n")) << "only the banner is left";
}

TEST_F(DevConsoleTest, DoesNotShowLoginTokens) {
  engine::Preferences::SetString("GuestToken", "do-not-show");
  EXPECT_EQ(Answer("get string GuestToken").find("do-not-show"), std::string::npos);
  engine::Preferences::Delete("GuestToken");
}

TEST_F(DevConsoleTest, TheTabKeyOpensAndClosesTheConsole) {
  for (const bool open : {true, false}) {
    engine::Input::KeyDown(engine::Key::Tab);
    engine::Input::KeyUp(engine::Key::Tab);
    tests::RunFrames(1);
    EXPECT_EQ(console._consoleCanvas->enabled(), open);
  }
}

TEST_F(DevConsoleTest, ASecondConsoleDoesNotReplaceTheFirst) {
  const auto& asset = *engine::Resources::Load("UI/DevConsole", engine::AssetKind::Template);
  const Ref<SceneObject> second = &asset.AsTemplate().Instantiate(*scene);
  tests::RunFrames(1);
  EXPECT_EQ(DevConsole::Instance.get(), &console);
  console.AddMessageToConsole("old");
  console.ParseInput("clear");
  EXPECT_EQ(console._consoleText->text->find("old"), std::string::npos);
}

TEST_F(DevConsoleTest, ShowsTheTextsThatTheServerSends) {
  using namespace NetworkVeltrane;
  PacketHandler::Instance().InitHandler();
  const std::string before = *console._consoleText->text;
  for (const char* sender : {"", "Operator"})  // texts without a sender are not shown
    PacketHandler::Instance().DoAction(
        Build<S2C_User_Text_Show>(TextShowType::Normal, std::string(sender), std::string("hello")));
  PacketHandler::Reset();
  EXPECT_EQ(console._consoleText->text->substr(before.size()), "<color=white>[UserTextShow]Operator : hello</color>\n");
}
