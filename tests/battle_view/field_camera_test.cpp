#include "battle_view/field_camera.h"

#include "engine/device.h"
#include "tests/support.h"

// On any screen and with any field of view, the board lies between the bars and is as large as possible.
TEST(FieldCamera, ShowsTheWholeBoard) {
  const engine::Rect usual = engine::Device::safe_area;
  const Vector2 screen = engine::Device::screen;
  const struct {
    float width, height, notch, view;
  } cases[] = {{1080, 1920, 0, 70}, {1080, 2340, 0, 70}, {1080, 2520, 90, 75}, {1440, 1920, 0, 70}, {720, 1280, 0, 70}};
  for (const auto& [width, height, notch, view] : cases) {
    SCOPED_TRACE(testing::Message() << width << " x " << height);
    engine::Device::screen = {width, height};
    engine::Device::safe_area = {0, 0, width, height - notch};
    const tests::Scene scene(R"({"name": "View", "components": {"FieldCamera": {}}, "children": [
      {"name": "Eye", "position": {"z": 2.5}, "components": {"Camera": {"depth": -9}}}]})");
    auto& camera = *scene.At("Eye").Get<Camera>();
    camera.fieldOfView = view;
    tests::Frames(1);
    EXPECT_EQ(camera.fieldOfView, view);
    const float unit = std::min(width / 1080, height / 1920);
    const Vector2 corner = camera.ToScreen({-10.45f, 0, -16.2f}), top = camera.ToScreen({0, 0, 18.5f});
    EXPECT_NEAR(corner.y, 310 * unit, 1);
    EXPECT_GT(corner.x, -1);
    EXPECT_LT(top.y, height - notch - 190 * unit + 1);
    EXPECT_TRUE(corner.x < 1 || top.y > height - notch - 190 * unit - 1) << "it could be larger";
  }
  engine::Device::screen = screen;
  engine::Device::safe_area = usual;
}
