#include "battle_view/field_camera.h"

#include "battle_view/cameras.h"
#include "engine/device.h"
#include "tests/support.h"

// On any screen and with any field of view, the board must be as large as possible, but not covered by the hand of
// cards at the bottom or by the bar at the top.
TEST(FieldCamera, ShowsTheWholeBoard) {
  constexpr float BoardWidth = 20.9f, NearEdge = -16.2f, FarEdge = 18.5f;
  constexpr float HandHeight = 310, BarHeight = 190;  // in pixels on a screen of 1080 x 1920 pixels
  const engine::Rect old_safe_area = engine::Device::safe_area;
  const Vector2 old_screen = engine::Device::screen;
  const struct {
    float width, height, notch, field_of_view;
  } cases[] = {{1080, 1920, 0, 70}, {1080, 2340, 0, 70}, {1080, 2520, 90, 75}, {1440, 1920, 0, 70}, {720, 1280, 0, 70}};
  for (const auto& [width, height, notch, field_of_view] : cases) {
    SCOPED_TRACE(testing::Message() << width << " x " << height);
    engine::Device::screen = {width, height};
    engine::Device::safe_area = {0, 0, width, height - notch};
    const tests::Scene scene(R"({"name": "View", "components": {"FieldCamera": {}}, "children": [
      {"name": "Eye", "position": {"z": 2.5}, "components": {"Camera": {"depth": -9}}}]})");
    auto& camera = *scene.At("Eye").Get<Camera>();
    camera.fieldOfView = field_of_view;
    tests::RunFrames(1);
    EXPECT_EQ(camera.fieldOfView, field_of_view);
    const float scale = std::min(width / 1080, height / 1920);
    const float hand_top = HandHeight * scale, bar_bottom = height - notch - BarHeight * scale;
    const Vector2 near_left_corner = camera.ToScreen({-BoardWidth / 2, 0, NearEdge});
    const Vector2 far_edge = camera.ToScreen({0, 0, FarEdge});
    EXPECT_NEAR(near_left_corner.y, hand_top, 1);
    EXPECT_GT(near_left_corner.x, -1);
    EXPECT_LT(far_edge.y, bar_bottom + 1);
    EXPECT_TRUE(near_left_corner.x < 1 || far_edge.y > bar_bottom - 1) << "the board must be as large as possible";
  }
  engine::Device::screen = old_screen;
  engine::Device::safe_area = old_safe_area;
}

// When a support card lands on a character, the camera shakes. It may just be zooming in for the fight.
TEST(CameraZoom, AShakeDoesNotStopTheZoom) {
  const tests::Scene scene(R"({"name": "Eye", "components": {"Camera": {"depth": -9}, "CameraZoom": {}, "CameraShake":
    {"CameraShakeList": [{"ShakeModeType": 1, "ShakeType": 4, "PlayTime": 0.25, "Strength": 0.25}]}}})");
  auto& shake = *scene->Get<CameraShake>();
  tests::RunFrames(1);
  shake.PlayCameraShake(ShakeModeType::AddSupport);
  tests::RunFrames(2);
  scene->Get<CameraZoom>()->PlayCameraZoom(CameraZoomType::BattlePlay);
  tests::RunFrames(2);
  shake.PlayCameraShake(ShakeModeType::AddSupport);
  tests::RunFrames(10);
  EXPECT_EQ(*scene->position, (Vector3{0, 0, 2.5f})) << "the camera must have zoomed in";
}
