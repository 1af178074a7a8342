#include "lobby/two_side_image_rotation.h"

#include "tests/support.h"

// A reward that stopped halfway would show its edge, and be invisible.
TEST(TwoSideImageRotationTest, EndsWithItsFrontToThePlayer) {
  const tests::Scene scene;
  SceneObject &reward = scene->AddChild("reward"), &front = reward.AddChild("front"), &back = reward.AddChild("back");
  reward.SetActive(false);
  auto& turn = reward.Add<TwoSideImageRotation>();
  turn.OriginImageObject = &front;
  turn.SideBackImage = &back.Add<Picture>();
  turn.RotationDurationTime = 0.2f;
  turn.RotationDirType = RotationDir::Right;
  reward.SetActive(true);
  EXPECT_FALSE(front.active());
  tests::Frames(20, 0.05f);
  EXPECT_TRUE(front.active() && !back.active());
  EXPECT_NEAR(front.rotation->y, 0, 0.01f);
}
