#include "tests/tutorial/tutorial_player.h"

#include "engine/input.h"
#include "tests/support.h"
#include "tutorial/tutorial_battle_ui.h"

using engine::Input;

namespace tests {

static constexpr float FrameTime = 0.02f;  // seconds

Vector2 ScreenPosition(const SceneObject& object, const Vector3& offset) {
  return object.GetInParent<Canvas>()->ToScreen(engine::WorldPoint(object, offset));
}

void TapAt(Vector2 place) {
  Input::Press(place);
  RunFrames(2, FrameTime);
  Input::Release(place);
  RunFrames(5, FrameTime);
}

static void Drag(Vector2 from, Vector2 to) {
  Input::Press(from);
  RunFrames(2, FrameTime);
  for (int step = 1; step <= 8; ++step) {
    Input::Move(from + (to - from) * (static_cast<float>(step) / 8));
    RunFrames(2, FrameTime);
  }
  Input::Release(to);
  RunFrames(5, FrameTime);
}

bool DoNextTutorialStep() {
  Ref<TutorialPage> page;
  SceneObject::Root().EachInChildren<TutorialPage>([&](TutorialPage& candidate) {
    if (candidate.object().Shown()) page = &candidate;
  });
  if (!page) return false;
  const SceneObject& page_object = page->object();
  if (const auto battle = page.As<TutorialBattleUI>(); battle && battle->FingerTargetAndDrag->active())
    // Despite their names, `To` is where the shown movement starts, and `From` is where it ends.
    Drag(ScreenPosition(page_object, battle->targetMove->To), ScreenPosition(page_object, battle->targetMove->From));
  else if (page->FingerTouch->active())
    TapAt(ScreenPosition(*page->FingerTouch));
  else if (page->NolloBox->active())
    TapAt(ScreenPosition(*page->NolloBox));
  else
    RunFrames(9, FrameTime);
  return true;
}

}  // namespace tests
