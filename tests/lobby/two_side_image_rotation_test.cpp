#include "lobby/two_side_image_rotation.h"

#include "tests/support.h"

// The rotation must not stop halfway, where the player looks at the edge of the picture and sees nothing.
TEST(TwoSideImageRotationTest, ARotationEndsWhenTheFrontIsVisible) {
  const tests::Scene scene;
  SceneObject &reward = scene->AddChild("reward"), &front = reward.AddChild("front"), &back = reward.AddChild("back");
  reward.SetActive(false);
  auto& rotation = reward.Add<TwoSideImageRotation>();
  rotation.OriginImageObject = &front;
  rotation.SideBackImage = &back.Add<Picture>();
  rotation.RotationDurationTime = 0.2f;
  rotation.RotationDirType = RotationDir::Right;
  reward.SetActive(true);
  EXPECT_FALSE(front.active());
  tests::RunFrames(20, 0.05f);
  EXPECT_TRUE(front.active() && !back.active());
  EXPECT_NEAR(front.rotation->y, 0, 0.01f);
}
