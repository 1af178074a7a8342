// A player who has never seen the game, and does what he is shown.
#include "battle_view/battle_result_popup.h"
#include "engine/graphics.h"
#include "tests/battle_view/battle_fixture.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"

using engine::Input;
using tests::Frames;

namespace {

struct FirstBattle : tests::BattleScreen {
  void Begin() {
    ui().IsTutorial = true;
    account().tutorialStep = static_cast<int>(TutorialID::CreateNicName);
    tests::EnterBattle(BattleZoneType::PVP_Matching);
  }
  static Ref<TutorialBattleUI> teacher() { return TutorialAgent::Instance().tutorialBattleUI; }
  static Vector2 OnScreen(const Vector3& place) {
    return screen().UICanvas->ToScreen(WorldPoint(*screen().UICanvaseSafeArea, place));
  }
  static void Press(Vector2 at) {
    Input::Press(at);
    Frames(2, 0.02f);
    Input::Release(at);
  }
  static void Drag(Vector2 from, Vector2 to) {
    Input::Press(from);
    Frames(2, 0.02f);
    for (int step = 1; step <= 8; ++step) {
      Input::Move(from + (to - from) * (static_cast<float>(step) / 8));
      Frames(2, 0.02f);
    }
    Input::Release(to);
  }
  void Follow() {
    const TutorialBattleUI& shown = *teacher();
    if (shown.FingerTargetAndDrag->active())
      Drag(OnScreen(shown.targetMove->To), OnScreen(shown.targetMove->From));
    else
      Press(OnScreen(shown.FingerTouch->active() ? *shown.FingerTouch->position : Vector3{0, 470, 0}));
    Frames(5, 0.02f);
  }
};

TEST_F(FirstBattle, IsLearntByDoingWhatIsShown) {
  Begin();
  for (int i = 0; i < 3000 && teacher(); ++i) Follow();
  ASSERT_FALSE(teacher()) << "round " << static_cast<int>(teacher()->curTutorialStep) << ": " << *teacher()->dec->text;
  EXPECT_TRUE(battle().resultPopup);
  EXPECT_TRUE(account().CheckTutorial(TutorialID::MazeEnd));
}

TEST_F(FirstBattle, CanBeSkipped) {
  Begin();
  Frames(400, 0.02f);
  const SceneObject& overlay = teacher()->object();
  Tap(*overlay.Find("SkipButton"));
  Tap(*overlay.Find("Skip/Box/Ok"));
  EXPECT_TRUE(account().CheckTutorial(TutorialID::SkipTutorial));
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
}

}  // namespace
