#include "battle_view/field_camera.h"

#include "engine/device.h"
#include "tests/support.h"

// On any screen and with any field of view, the board lies between the bars and is as large as possible.
TEST(FieldCamera, ShowsTheWholeBoard) {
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
    tests::Frames(1);
    EXPECT_EQ(camera.fieldOfView, field_of_view);
    // 310 and 190 are FieldCamera::bottom and FieldCamera::top.
    const float scale = std::min(width / 1080, height / 1920);
    const float hand_top = 310 * scale, bar_bottom = height - notch - 190 * scale;
    const Vector2 corner = camera.ToScreen({-10.45f, 0, -16.2f}), top = camera.ToScreen({0, 0, 18.5f});
    EXPECT_NEAR(corner.y, hand_top, 1);
    EXPECT_GT(corner.x, -1);
    EXPECT_LT(top.y, bar_bottom + 1);
    EXPECT_TRUE(corner.x < 1 || top.y > bar_bottom - 1) << "the board could be larger";
  }
  engine::Device::screen = old_screen;
  engine::Device::safe_area = old_safe_area;
}
