// Tests of the content that the build packs: the bundles for the patch server, and the assets built into the client.
#include "core/asset_bundle_manager.h"
#include "engine/picture_file.h"
#include "tests/content.h"
#include "tests/support.h"

using engine::AssetKind;

TEST(PackedContent, EveryTemplateAndSceneCanBeInstantiated) {
  const tests::PackedContent content;
  const tests::Scene hidden;
  hidden->SetActive(false);  // so that the components of the created objects are not started
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  const auto check = [&](engine::AssetRef asset) {
    try {
      ASSERT_TRUE(asset);
      asset->AsTemplate().Instantiate(*hidden);
    } catch (const std::exception& fault) {
      ADD_FAILURE() << fault.what();
    }
  };
  for (const auto& [path, entries] : core.mAssetDatabase.PathKeyDic)
    for (const auto& entry : entries.PathDatas)
      if (entry->AssetTypeExt() == ".template")
        check(core.LoadAsset(path, AssetKind::Template));
      else if (entry->AssetTypeExt() == ".scene")
        check(core.LoadAsset(path, AssetKind::Scene));
  for (const std::string_view path : engine::Resources::BuiltInBundle()->paths())
    if (path.ends_with(".template"))
      check(engine::Resources::Load(path.substr(0, path.rfind('.')), AssetKind::Template));
}

TEST(PackedContent, PicturesAreFoundInTheBundles) {
  const tests::PackedContent content;
  const engine::AssetRef picture = engine::FindAsset("Picture/Button/Gold", AssetKind::Sprite);
  ASSERT_TRUE(picture);
  EXPECT_GT(engine::PictureFile(picture->bytes).size().x, 0);
}
