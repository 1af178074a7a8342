#include "core/resource_manager.h"

#include "core/asset_bundle_manager.h"
#include "core/patch_manager.h"
#include "core/prefab_const_data.h"
#include "engine/device.h"
#include "engine/scenes.h"
#include "tests/content.h"
#include "tests/support.h"

using engine::AssetKind, engine::AssetRef, engine::Bundle, engine::PackBundle;
using Cache = ResourceManager::CacheCategory;

// Two assets are built into the program. The temporary folder `device`, which replaces the device's storage, contains
// three bundles: "ui", "art", and a bundle with the asset database, which lists the assets of "ui" and "art". The
// bundle "ui" depends on "art".
struct ContentTest : testing::Test {
  const tests::BuiltInAssets built_in{
      {{"UI/Popup.template", R"({"name": "from the program"})"}, {"UI/Only.template", R"({"name": "Only"})"}}};
  tests::TemporaryFolder device;
  const std::string previous_data_folder = engine::Device::data_folder;
  PatchManager patches;
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  ResourceManager& resources = ResourceManager::Instance();

  ContentTest() {
    engine::Device::data_folder = device.At("");
    patches.OldPatchHeader = std::make_shared<PatchHeader>();
    patches.NewPatchHeader = std::make_shared<PatchHeader>();
    AssetLoadData database;
    database.Add(1, "Assets/Bundles/UI", ".template", "Assets/Bundles/UI/Popup.template");
    database.Add(1, "Assets/Bundles/UI", ".png", "Assets/Bundles/UI/Popup.png");
    database.Add(1, "Assets/Bundles/Art", ".png", "Assets/Bundles/Art/Knight.png");
    database.Add(1, "Assets/Bundles/Art", ".scene", "Assets/Bundles/Art/Maze_01.scene");
    AddBundle("assets/bundles/ui_ab", {{"Assets/Bundles/UI/Popup.template", R"({"name": "from the content"})"},
                                          {"Assets/Bundles/UI/Popup.png", "popup"}});
    AddBundle("assets/bundles/art_ab",
        {{"Assets/Bundles/Art/Knight.png", "knight"}, {"Assets/Bundles/Art/Maze_01.scene", R"({"name": "maze"})"}});
    AddBundle(AssetPathData::AssetLoadDataSerilaizeBundleName,
        {{AssetPathData::AssetLoadDataSerilaizePath, database.ToBytes()}});
    core.BundleManifest = std::make_shared<engine::BundleManifest>(engine::FromJson<engine::BundleManifest>(
        R"({"bundles": [{"name": "assets/bundles/art_ab"},
                        {"name": "assets/bundles/ui_ab", "dependencies": ["assets/bundles/art_ab"]}]})"));
    core.SetupPreBuiltAssetPathData();
  }
  ~ContentTest() override {
    core.Clear();
    core.BundleManifest = nullptr;
    engine::Device::data_folder = previous_data_folder;
  }

  void AddBundle(const std::string& name, const std::vector<engine::PackedAsset>& assets) {
    const std::string bytes = PackBundle(name, assets);
    const Patch patch = Patch::Create(name, "", Bundle::Crc(bytes), static_cast<std::int64_t>(bytes.size()));
    patches.NewPatchHeader->AddPatch(patch);
    device.Write("assetbundle/" + name, bytes);
  }
  std::string BytesOf(const std::string& path, AssetKind kind) {
    const AssetRef found = resources.LoadAsset(path, kind);
    return found ? std::string(found->bytes) : "none";
  }
};

TEST_F(ContentTest, BundlesAreSearchedBeforeTheBuiltInAssets) {
  EXPECT_EQ(BytesOf("UI/Popup", AssetKind::Template), R"({"name": "from the content"})");
  EXPECT_EQ(BytesOf("ui/popup", AssetKind::Sprite), "popup");
  EXPECT_EQ(BytesOf("UI/Popup", AssetKind::Audio), "none");
  EXPECT_EQ(BytesOf("UI/Only", AssetKind::Template), R"({"name": "Only"})");
  EXPECT_EQ(BytesOf("ui/only", AssetKind::Template), "none");    // for built-in assets, case matters
  EXPECT_EQ(BytesOf("Art/Maze_01", AssetKind::Sprite), "none");  // the only asset with this path is a scene
  EXPECT_EQ(engine::FindAsset("ART/KNIGHT", AssetKind::Sprite)->bytes, "knight");
  EXPECT_EQ(engine::FindAsset("Assets/Bundles/Art/Knight", AssetKind::Sprite)->bytes, "knight");
  EXPECT_EQ(core.LoadAsset_FromUniqueName("Knight", AssetKind::Texture)->bytes, "knight");
  core.Clear();
  EXPECT_EQ(BytesOf("UI/Popup", AssetKind::Template), R"({"name": "from the program"})");
  EXPECT_EQ(BytesOf("Art/Knight", AssetKind::Sprite), "none");
}

TEST_F(ContentTest, ABundleIsLoadedWithItsDependencies) {
  EXPECT_EQ(core.FindAssetBundleName_FromUniqueAssetName("maze_01"), "assets/bundles/art_ab");
  EXPECT_EQ(core.GetSceneAssetFullPath("Maze_01"), "Assets/Bundles/Art/Maze_01.scene");
  EXPECT_FALSE(engine::Scenes::CanLoad("Maze_01"));
  EXPECT_TRUE(core.LoadBundle_WithAllDependencies("assets/bundles/ui_ab"));
  EXPECT_TRUE(engine::Scenes::CanLoad("Maze_01"));
  EXPECT_EQ(core.LoadedAssetBundles.size(), 3);

  const Ref<Bundle> art = core.LoadedAssetBundles["assets/bundles/art_ab"];
  core.Unload("assets/bundles/ui_ab");
  float progress = 0;
  std::optional<bool> result;
  // `patches` only serves as the owner of the routine and its callbacks, since it exists until the test ends.
  engine::Routines::Start(core.LoadBundle_WithAllDependencies_Async("assets/bundles/ui_ab",
                              {&patches, [&](float value) { EXPECT_GE(value, std::exchange(progress, value)); }},
                              {&patches, [&](bool all_opened) { result = all_opened; }}),
      &patches);
  for (int i = 0; i < 5 && !result; ++i) tests::RunFrames(1);
  EXPECT_EQ(result, true);
  EXPECT_EQ(progress, 1);
  EXPECT_EQ(core.LoadedAssetBundles["assets/bundles/art_ab"], art);  // the bundle was not opened again
}

TEST_F(ContentTest, AssetsOfDamagedOrUnlistedBundlesAreNotFound) {
  device.Write("assetbundle/assets/bundles/art_ab", "damaged");
  EXPECT_EQ(BytesOf("Art/Knight", AssetKind::Sprite), "none");
  EXPECT_FALSE(core.LoadBundle_WithAllDependencies("assets/bundles/ui_ab"));
  EXPECT_FALSE(core.LoadBundle_WithAllDependencies("assets/bundles/other_ab"));
  patches.OldPatchHeader = nullptr;  // PatchManager only finds bundles if it has both patch headers
  core.Unload("assets/bundles/ui_ab");
  EXPECT_EQ(BytesOf("UI/Popup", AssetKind::Sprite), "none");
}

TEST_F(ContentTest, CommonAssetsAreCachedUntilTheyAreUnloaded) {
  const AssetRef common = resources.LoadAsset("UI/Popup", AssetKind::Template, Cache::Common);
  EXPECT_TRUE(resources.IsCached("UI/Popup"));
  EXPECT_FALSE(resources.IsCached("ui/popup"));
  EXPECT_EQ(resources.LoadAsset("UI/Popup", AssetKind::Template), common);
  EXPECT_EQ(resources.LoadAsset("UI/Popup", AssetKind::Sprite), nullptr);  // the cached template hides the sprite
  core.Unload("assets/bundles/ui_ab");
  EXPECT_NE(resources.LoadAsset("UI/Popup", AssetKind::Template), common);
  resources.LoadAsset("UI/Only", AssetKind::Template, Cache::Common);
  resources.ClearCache();
  EXPECT_FALSE(resources.IsCached("UI/Only"));
}

TEST_F(ContentTest, AssetsAreFoundByTheirNamesInPrefabConstData) {
  EXPECT_FALSE(PrefabConstData::IsExistPrefabInfo("Popup"));
  PrefabConstData::SetData(R"({"Popup": "UI/Popup", "Gone": "UI/Gone"})");
  EXPECT_TRUE(PrefabConstData::IsExistPrefabInfo("Popup"));
  EXPECT_EQ(PrefabConstData::GetPrefab("Popup", AssetKind::Sprite)->bytes, "popup");
  EXPECT_THROW(PrefabConstData::GetPrefab("popup"), std::out_of_range);
  EXPECT_EQ(PrefabConstData::GetInstancePrefab("Gone"), nullptr);
  const Ref<SceneObject> made = PrefabConstData::GetInstancePrefab("Popup");
  EXPECT_EQ(made->name, "from the content");
  EXPECT_EQ(made->parent(), &engine::Scenes::Active());
  made->Destroy();
  PrefabConstData::SetData("null");
  EXPECT_FALSE(PrefabConstData::IsExistPrefabInfo("Popup"));
}

TEST_F(ContentTest, AnObjectKeepsItsWorldPositionUnderItsNewParent) {
  SceneObject& parent = engine::Scenes::Active().AddChild("parent");
  parent.position = Vector3{5, 0, 0};
  const Ref<SceneObject> made = resources.InstantiatePrefab("UI/Popup", &parent);
  EXPECT_EQ(made->parent(), &parent);
  EXPECT_EQ(made->position, (Vector3{-5, 0, 0}));
  EXPECT_EQ(resources.InstantiatePrefab("UI/Gone", &parent), nullptr);
  parent.Destroy();
}

TEST(AssetPathData, FilesOfUnknownTypesAreNotAdded) {
  AssetLoadData database;
  EXPECT_FALSE(database.Add(1, "Assets/Bundles/Art", ".psd", "Assets/Bundles/Art/Knight.psd"));
}

TEST(AssetPathData, DamagedDatabasesAreRefused) {
  AssetLoadData database;
  database.Add(0, "Assets/Table/AssetPathDatabase", ".bytes", AssetPathData::AssetLoadDataSerilaizePath);
  const Shared<AssetPathData> entry = database.List()[0];
  EXPECT_EQ(entry->PathKey_ToLower(), "assetpathdatabase/assetpathdatalist");
  EXPECT_EQ(entry->UniqueKey_ToLower(), "assetpathdatalist");
  EXPECT_EQ(entry->BundleName(), AssetPathData::AssetLoadDataSerilaizeBundleName);
  const std::string bytes = database.ToBytes();
  for (size_t size = 0; size < bytes.size(); ++size)
    EXPECT_THROW(AssetLoadData::FromBytes(bytes.substr(0, size)), std::runtime_error) << size;
  // The first 12 bytes are three numbers: the number of entries, and the first entry's RootPathIDX and BundlePathLen.
  // FromBytes must notice if one of these numbers is wrong.
  for (size_t index = 0; index < 12; ++index) {
    std::string flipped = bytes;
    flipped[index] = static_cast<char>(~flipped[index]);
    EXPECT_THROW(AssetLoadData::FromBytes(flipped), std::runtime_error) << index;
  }
}

TEST(Patch, UnsafeBundleNamesAreRefused) {
  for (const char* name :
      {"", "/etc/passwd", "assets/../../x", "assets/./x", "assets//x", "assets/x/", "c:x", "a\\b", ".."})
    EXPECT_THROW((void)PatchBase{name}.GetBundleWriteFilePath(), std::runtime_error) << name;
  EXPECT_THROW(Patch::Create("other/x_ab", "", 1, 1), std::runtime_error);
}

TEST(Patch, ReturnsTheFilePathAndTheParsedHash) {
  const Patch patch = Patch::Create("assets/table/assetpathdatabase_ab", "00000000000000010000000000000aBc", 42, 7);
  EXPECT_EQ(
      patch.GetBundleWriteFilePath(), engine::Device::data_folder + "/assetbundle/assets/table/assetpathdatabase_ab");
  EXPECT_EQ(patch.GetHash128(), (Patch::Hash128{1, 0xabc}));
}
