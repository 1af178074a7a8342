#include "core/prefab_const_data.h"
#include "tests/lobby/screens.h"
#include "ui/ui_manager.h"

struct CoversTest : tests::Screens {};

TEST_F(CoversTest, FullScreenCoversBlockTouchesOnTheWholeScreen) {
  constexpr float Width = 1536, Height = 2048, Notch = 90;
  engine::Device::screen = {Width, Height};
  engine::Device::safe_area = {0, 0, Width, Height - Notch};
  Open();
  UI().LoadingUI_Init();
  const Ref<SceneObject> covers[] = {&UI().TopBlack->object(), &UI().dissolveCover->object(), UI().Waiting,
      UI().LoadingUI, &lobby().TouchBlock->object(),
      PrefabConstData::Make("MazeTransition", UI().LobbyUICanvas->object())};
  covers[5]->SetActive(false);  // MazeTransition; the other covers are hidden already
  for (const Ref<SceneObject>& cover : covers) {
    SCOPED_TRACE(cover->name);
    cover->SetActive(true);
    tests::RunFrames(1, 0.02f);
    for (const Vector2 point : {Vector2{2, 2}, {Width - 2, 2}, {Width / 2, Height / 2}, {2, Height - 2}}) {
      const SceneObject* touched = engine::Input::TouchableAt(point);
      while (touched && touched != &*cover) touched = touched->parent();
      EXPECT_TRUE(touched) << point.x << " " << point.y;
    }
    cover->SetActive(false);
  }
}

TEST_F(CoversTest, ThePictureThatCoversATransitionFillsTheScreen) {
  constexpr float Width = 1080, Height = 2400, Notch = 90;
  engine::Device::screen = {Width, Height};
  engine::Device::safe_area = {0, 0, Width, Height - Notch};
  Open();
  UI().UIChangeEffect(nullptr, nullptr, /*play_transition_effect=*/true);
  tests::RunFrames(2, 0.02f);
  const auto corners = UI().dissolveCover->object().rectangle()->Corners();
  const Vector2 bottom_left = UI().SystemCanvas->ToScreen(corners[0]),
                top_right = UI().SystemCanvas->ToScreen(corners[2]);
  EXPECT_NEAR(bottom_left.x, 0, 0.1f);
  EXPECT_NEAR(bottom_left.y, 0, 0.1f);
  EXPECT_NEAR(top_right.x, Width, 0.1f);
  EXPECT_NEAR(top_right.y, Height, 0.1f);
}
