#include "progression/event_mode_panel.h"
#include "progression/maze.h"
#include "tests/lobby/screens.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_lobby_ui.h"

using namespace tests;

namespace {

struct GuidesTest : Screens {
  const Scene maze{R"({"name": "Maze", "components": {"Canvas": {}, "Maze": {}}})"};
  const Scene events{R"({"name": "Events", "components": {"Canvas": {}, "EventModePanel": {}}})"};

  GuidesTest() { User().tutorialStep = -1; }  // sets the bits of all guides, so that none starts during SetUp
  void SetUp() override {
    Screens::SetUp();
    Lobby::Open();
    User().tutorialStep = 0;
    UI().MazeUI = maze->Get<Maze>();
    UI().MazeUICanvas = maze->Get<Canvas>();
    UI().LobbyEventModePanel = events->Get<EventModePanel>();
  }
  static TutorialLobbyUI& guide() { return *TutorialAgent::Instance().tutorialLobbyUI; }
  static void Read(int lines) {
    const int press_count = 2 * lines;  // the first press shows the whole line at once, the second one continues
    for (int press = 0; press < press_count; ++press) {
      Lobby::Tap(guide().object());
      Run(0.2f);
    }
  }
};

TEST_F(GuidesTest, AGuideCountsAsSeenAtItsLastLineAndBlocksItsPageUntilItEnds) {
  TutorialAgent::Instance().StartMazeUI();
  Run(1.2f);
  EXPECT_FALSE(UI().MazeUICanvas->touchable);
  Read(8);
  EXPECT_FALSE(User().CheckTutorial(TutorialID::MazeUIComplete));
  Read(1);
  EXPECT_TRUE(User().CheckTutorial(TutorialID::MazeUIComplete)) << "the last line has begun";

  TutorialAgent::Instance().StartEventModeUI();
  EXPECT_TRUE(UI().MazeUICanvas->touchable) << "starting another guide ends the guide to the maze";
  EXPECT_FALSE(UI().LobbyUICanvas->touchable);
  Run(1.2f);
  UI().OnEscapeKeyDown();
  EXPECT_TRUE(guide().SkipPopup->active() && guide().object().active())
      << "the Escape key must not close the guide, but open the popup that offers to skip it";
  const Ref<PageUI> page = &guide();
  guide().PopUpSkipBtn->Click();
  EXPECT_TRUE(User().CheckTutorial(TutorialID::EventModeUIComplete));
  EXPECT_TRUE(UI().LobbyUICanvas->touchable);
  EXPECT_FALSE(page->object().active());
  EXPECT_NE(PageUI::Top(), page);
}

TEST_F(GuidesTest, AGuideEndsWhenTheSceneChanges) {
  UI().LoadingUI_Init();
  TutorialAgent::Instance().StartMazeUI();
  const Ref<PageUI> page = &guide();
  // Loads two scenes together, as at the beginning of a battle.
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Empty, SceneChangeManager::SceneName_Empty);
  ASSERT_TRUE(WaitUntil([] { return !IsLoadingScene(); }, 0.02f));
  EXPECT_FALSE(page) << "a guide that is still open would cover the battle";
}

}  // namespace
