#include "engine/bundle.h"

#include "tests/content.h"
#include "tests/support.h"

using engine::AssetKind, engine::AssetRef, engine::Bundle, engine::BundleLoad, engine::BundleManifest;
using engine::PackBundle, engine::Resources;

struct BundleTest : testing::Test {
  const std::string bytes =
      PackBundle("assets/a_ab", {{"Assets/A/Knight.template", R"({"name": "knight"})"},
                                    {"Assets/A/Knight.png", "picture"}, {"Assets/A/Empty.txt", ""}});
  tests::TemporaryFolder folder;
  const std::string file = folder.Write("a_ab", bytes);
  ~BundleTest() override { Bundle::UnloadAll(); }
};

TEST_F(BundleTest, AssetsAreFoundByFullPathAndKind) {
  Bundle& bundle = Bundle::Open(file, Bundle::Crc(bytes));
  EXPECT_EQ(bundle.name(), "assets/a_ab");
  const AssetRef picture = bundle.Load("Assets/A/Knight.png", AssetKind::Sprite);
  EXPECT_EQ(picture->bytes, "picture");
  EXPECT_EQ(picture->name(), "Knight");
  EXPECT_EQ(picture, bundle.Load("Assets/A/Knight.png", AssetKind::Texture));
  EXPECT_EQ(bundle.Load("Assets/A/Knight.png", AssetKind::Audio), nullptr);
  EXPECT_EQ(bundle.Load("Assets/A/knight.png", AssetKind::Sprite), nullptr);
  EXPECT_EQ(bundle.Load("Assets/A/Empty.txt", AssetKind::Text)->bytes, "");
  EXPECT_EQ(bundle.Load("Assets/A/Knight.template", AssetKind::Template)->AsTemplate().name(), "knight");
}

TEST_F(BundleTest, DamagedFilesAreRefused) {
  EXPECT_THROW(Bundle::Open(folder.At("missing")), std::runtime_error);
  EXPECT_THROW(Bundle::Open(file, 1), std::runtime_error);  // 1 is a wrong CRC
  for (size_t size = 0; size < bytes.size(); ++size)
    EXPECT_THROW(Bundle::Open(folder.Write("cut", bytes.substr(0, size))), std::runtime_error) << size;
  EXPECT_THROW(Bundle::Open(folder.Write("long", bytes + "x")), std::runtime_error);
  for (size_t position = 0; position < bytes.size(); ++position) {
    std::string flipped = bytes;
    flipped[position] = static_cast<char>(~flipped[position]);
    const std::string damaged = folder.Write("flipped", flipped);
    EXPECT_THROW(Bundle::Open(damaged, Bundle::Crc(bytes)), std::runtime_error) << position;
    // Without a CRC, Open may accept or refuse the damaged file. But it must never read beyond the end of the file,
    // which a sanitizer would report.
    try {
      Bundle::Open(damaged);
    } catch (const std::runtime_error&) {
    }
  }
}

TEST_F(BundleTest, ALargeBundleIsOpenedOverSeveralFrames) {
  const std::string large = PackBundle("large", {{"a.bytes", std::string(9 << 20, 'a')}});
  const Shared<BundleLoad> load = Bundle::OpenOverFrames(folder.Write("large", large), Bundle::Crc(large));
  const Shared<BundleLoad> failing = Bundle::OpenOverFrames(file, 1);  // 1 is a wrong CRC
  EXPECT_TRUE(failing->done);
  EXPECT_FALSE(failing->bundle);
  float last_progress = 0;
  while (!load->done) {
    EXPECT_GT(load->progress, last_progress);
    last_progress = load->progress;
    tests::RunFrames(1);
  }
  EXPECT_GT(last_progress, 0.5f);
  EXPECT_EQ(load->bundle->name(), "large");
  const Shared<BundleLoad> cancelled = Bundle::OpenOverFrames(folder.At("large"));
  Bundle::UnloadAll();
  tests::RunFrames(5);
  EXPECT_TRUE(cancelled->done);
  EXPECT_TRUE(Bundle::All().empty());
}

TEST_F(BundleTest, ABundleIsUnloadedWithOrWithoutItsAssets) {
  for (const auto assets : {Bundle::Assets::Keep, Bundle::Assets::Unload}) {
    const Ref<Bundle> bundle = &Bundle::Open(file);
    const AssetRef picture = bundle->Load("Assets/A/Knight.png", AssetKind::Sprite);
    const unsigned changes = engine::asset_change_count;
    bundle->Unload(assets);
    EXPECT_FALSE(bundle);
    EXPECT_NE(engine::asset_change_count, changes);
    EXPECT_EQ(picture->unloaded(), assets == Bundle::Assets::Unload);
    tests::RunFrames(1);
    EXPECT_EQ(picture->bytes, "picture");  // the bytes stay as long as `picture` refers to the asset
  }
}

TEST(BundleManifest, ListsIndirectDependenciesInTheOrderOfTheManifest) {
  const auto manifest = engine::FromJson<BundleManifest>(R"({"bundles": [
      {"name": "a"}, {"name": "b", "dependencies": ["d", "a"]}, {"name": "c", "dependencies": ["b", "gone"]},
      {"name": "d", "dependencies": ["c"]}]})");
  EXPECT_EQ(manifest.AllDependencies("a"), List<std::string>{});
  EXPECT_EQ(manifest.AllDependencies("c"), (List<std::string>{"a", "b", "d"}));
  EXPECT_EQ(manifest.AllDependencies("unknown"), List<std::string>{});
}

TEST(Resources, AreFoundByPathAndKind) {
  const tests::BuiltInAssets built_in({{"UI/Common.template", R"({"name": "Common"})"}, {"UI/Common.png", "picture"}});
  EXPECT_EQ(Resources::Load("UI/Common", AssetKind::Sprite)->bytes, "picture");
  EXPECT_EQ(Resources::Load("UI/Common", AssetKind::Template)->AsTemplate().name(), "Common");
  EXPECT_EQ(Resources::Load("UI/Common", AssetKind::Text), nullptr);
  EXPECT_EQ(engine::FindAsset("UI/Common", AssetKind::Sprite)->bytes, "picture");
  EXPECT_EQ(engine::FindAsset("", AssetKind::Sprite), nullptr);
}
