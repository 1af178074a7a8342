#include "engine/picture_file.h"

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/files.h"
#include "tests/content.h"

using engine::PictureFile;

TEST(PictureFile, APreparedPictureEqualsItsPngInAllSizes) {
  constexpr const char* Button = "Picture/Button/Gold";
  const std::string png =
      engine::ReadFile(tests::PackedFolder().parent_path() / "made" / (std::string(Button) + ".png")).value();
  const PictureFile made(png), prepared(engine::FindAsset(Button, engine::AssetKind::Sprite)->bytes);
  EXPECT_EQ(prepared.size(), made.size());
  EXPECT_GT(prepared.border(), 0);
  EXPECT_EQ(prepared.border(), made.border());
  EXPECT_EQ(prepared.visible_area(), made.visible_area());
  for (const float scale : {1.f, 0.5f, 0.25f, 0.01f}) {
    const engine::Pixels seen = prepared.Read(prepared.PowerFor(scale)), expected = made.Read(made.PowerFor(scale));
    EXPECT_EQ(seen.width, expected.width);
    EXPECT_TRUE(seen.colors == expected.colors) << scale;
  }
}

TEST(PictureFile, RefusesAPreparedPictureThatEndsEarly) {
  const std::string whole =
      PictureFile(engine::FindAsset("Picture/Button/Gold", engine::AssetKind::Sprite)->bytes).Prepare();
  for (const size_t left : {9ul, 20ul, 100ul, whole.size() - 1})
    EXPECT_THROW(PictureFile(whole.substr(0, left)), std::runtime_error) << left;
}
