#include "core/dev_console.h"
#include "engine/assets.h"
#include "engine/preferences.h"
#include "tests/support.h"

using Console::DevConsole;

struct DevConsoleTest : testing::Test {
  tests::Scene scene;
  Ref<SceneObject> made =
      &engine::Resources::Load("UI/DevConsole", engine::AssetKind::Template)->AsTemplate().Instantiate(*scene);
  DevConsole& console = *made->Get<DevConsole>();

  void SetUp() override { tests::Frames(1); }
  void TearDown() override { console.object().Destroy(); }

  std::string Answer(const std::string& line) {
    const std::string before = *console._consoleText->text;
    console.ParseInput(line);
    return console._consoleText->text->substr(before.size());
  }
};

TEST_F(DevConsoleTest, AnswersEveryLine) {
  engine::Preferences::SetInt("money", 7);
  engine::Preferences::SetString("GuestToken", "do-not-show");
  const std::pair<const char*, std::string> cases[] = {
      {"help nothing", DevConsole::NotRecognized + "\n"},
      {"help get int", DevConsole::ParametersAmount + "\n"},
      {"HELP", DevConsole::NotRecognized + "\n"},
      {"   ", DevConsole::NotRecognized + "\n"},
      {"get  int money", DevConsole::ParametersAmount + "\n"},
      {"get bool money", DevConsole::TypeNotSupported + "\n"},
      {"get INT money", "<color=#ffcc00>returned value -></color> 7\n"},
      {"net", DevConsole::TypeNotSupported + "\n"},
      {"net card 0", "<color={RequiredColor}> Sended </color> : /card 0\n"},
      {"loadScene 99", DevConsole::SceneNotFound + "\n"},
      {"loadScene Nowhere", DevConsole::SceneNotFound + "\n"},
  };
  for (const auto& [line, answer] : cases) EXPECT_EQ(Answer(line), answer) << line;
  EXPECT_NE(Answer("help").find("1) help\n2) get\n3) net\n4) loadScene\n5) sceneList\n6) @\n7) clear\n"),
            std::string::npos);
  EXPECT_EQ(Answer("get string GuestToken").find("do-not-show"), std::string::npos);
  engine::Preferences::Delete("GuestToken");
  console.ParseInput("clear");
  EXPECT_TRUE(console._consoleText->text->ends_with("\n \n \n \n"));
}
