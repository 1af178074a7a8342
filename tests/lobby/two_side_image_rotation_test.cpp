#include "lobby/two_side_image_rotation.h"

#include "tests/support.h"

// If the rotation stopped halfway, the player would look at the edge of the picture, which is invisible.
TEST(TwoSideImageRotationTest, TheRotationEndsWithTheFront) {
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
