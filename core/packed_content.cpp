#include "core/packed_content.h"

#include "core/asset_bundle_manager.h"
#include "core/prefab_const_data.h"
#include "engine/files.h"

std::filesystem::path PackedContent::Folder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content/patch";
}

PackedContent::PackedContent() {
  AssetBundleManager::packed_folder = Folder();
  const std::string header = engine::ReadFile(Folder() / AssetBundleManager::PATCH_HEADER_FN).value();
  patch_manager_.NewPatchHeader = std::make_shared<PatchHeader>(engine::FromJson<PatchHeader>(header));
  patch_manager_.OldPatchHeader = patch_manager_.NewPatchHeader;  // so that all bundles count as downloaded

  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  const PatchManifest& manifest = patch_manager_.NewPatchHeader->patch_manifest.value();
  core.BundleManifest =
      engine::BundleManifest::ReadFrom(engine::Bundle::Open(manifest.GetBundleWriteFilePath(), manifest.crc));
  core.SetupPreBuiltAssetPathData();
  PrefabConstData::SetData(engine::FindAsset("PREFAB_CONST_DATA", engine::AssetKind::Text)->bytes);
}

void PackedContent::OpenBundlesOfScene(const std::string& scene) {
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  core.LoadBundle_WithAllDependencies(core.FindAssetBundleName_FromUniqueAssetName(scene));
}

PackedContent::~PackedContent() {
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  core.Clear();
  core.BundleManifest = nullptr;
  PrefabConstData::SetData("{}");
  AssetBundleManager::packed_folder.clear();
}
