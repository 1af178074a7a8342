#include "engine/picture_file.h"

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/files.h"
#include "tests/content.h"

using engine::PictureFile;

// The build makes a prepared file from each PNG file. It contains the picture in several sizes.
TEST(PictureFile, APreparedFileGivesTheSamePixelsAsItsPngInAllSizes) {
  constexpr const char* Button = "Picture/Button/Gold";
  const std::string png =
      engine::ReadFile(tests::PatchFolder().parent_path() / "made" / (std::string(Button) + ".png")).value();
  const PictureFile from_png(png), prepared(engine::FindAsset(Button, engine::AssetKind::Sprite)->bytes);
  EXPECT_EQ(prepared.size(), from_png.size());
  EXPECT_GT(prepared.border(), 0);
  EXPECT_EQ(prepared.border(), from_png.border());
  EXPECT_EQ(prepared.visible_area(), from_png.visible_area());
  for (const float scale : {1.f, 0.5f, 0.25f, 0.01f}) {
    const engine::Pixels actual = prepared.Read(prepared.SizeExponentFor(scale)),
                         expected = from_png.Read(from_png.SizeExponentFor(scale));
    EXPECT_EQ(actual.width, expected.width);
    EXPECT_TRUE(actual.colors == expected.colors) << scale;
  }
}

TEST(PictureFile, RefusesAPreparedFileThatEndsEarly) {
  const std::string whole =
      PictureFile(engine::FindAsset("Picture/Button/Gold", engine::AssetKind::Sprite)->bytes).MakePreparedFile();
  for (const size_t length : {9ul, 20ul, 100ul, whole.size() - 1})
    EXPECT_THROW(PictureFile(whole.substr(0, length)), std::runtime_error) << length;
}
