#include "engine/figure.h"

#include "engine/camera.h"
#include "tests/support.h"

static constexpr std::string_view FieldTemplate = R"({"name": "Field", "children": [
  {"name": "Camera", "position": {"x": 0, "y": 63, "z": -40}, "rotation": {"x": 60, "y": 0, "z": 0}, "components": {"Camera": {}}},
  {"name": "Unit", "children": [{"name": "Model", "components": {"Figure": {}}, "children": [{"name": "Hand", "position": {"x": 1, "y": 2, "z": 0}}]}]}]})";

TEST(Figure, FacesTheCameraInWhicheverDirectionItsUnitLooks) {
  const tests::Scene scene(FieldTemplate);
  const Camera& camera = *scene.At("Camera").Get<Camera>();
  // If the unit looks to the left, its figure is mirrored, so the hand is on the left.
  const struct {
    float rotation;
    bool hand_is_right_of_feet;
  } cases[] = {{0, true}, {90, true}, {-90, false}, {180, false}};
  for (const auto& [rotation, hand_is_right_of_feet] : cases) {
    scene.At("Unit").rotation = Vector3{0, rotation, 0};
    tests::RunFrames(1);
    const Vector2 feet = camera.ToScreen(WorldPosition(scene.At("Unit")));
    const Vector2 hand = camera.ToScreen(WorldPosition(scene.At("Unit/Model/Hand")));
    EXPECT_EQ(hand.x > feet.x, hand_is_right_of_feet) << rotation;
    // The figure isn't distorted: its hand is 1 to the side and 2 up, as in the template.
    EXPECT_NEAR(hand.y - feet.y, 2 * std::abs(hand.x - feet.x), 0.1f) << rotation;
  }
}
