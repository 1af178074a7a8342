#include "tests/content.h"

#include "core/asset_bundle_manager.h"
#include "core/prefab_const_data.h"
#include "engine/device.h"

namespace tests {

std::filesystem::path PackedFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content/patch";
}

PackedContent::PackedContent() {
  const std::filesystem::path packed = PackedFolder();
  std::filesystem::create_symlink(packed, device_.At("assetbundle"));
  usual_folder_ = std::exchange(engine::Device::data_folder, device_.At(""));
  std::ifstream header(packed / AssetBundleManager::PATCH_HEADER_FN);
  const std::string text(std::istreambuf_iterator<char>(header), {});
  patches_.NewPatchHeader = std::make_shared<PatchHeader>(engine::FromJson<PatchHeader>(text));
  patches_.OldPatchHeader = patches_.NewPatchHeader;

  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  const PatchManifest& manifest = patches_.NewPatchHeader->patch_manifest.value();
  core.BundleManifest =
      engine::BundleManifest::In(engine::Bundle::Open(manifest.GetBundleWriteFilePath(), manifest.crc));
  core.SetupPreBuiltAssetPathData();
  PrefabConstData::SetData(engine::FindAsset("PREFAB_CONST_DATA", engine::AssetKind::Text)->bytes);
}

PackedContent::~PackedContent() {
  AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
  core.Clear();
  core.BundleManifest = nullptr;
  PrefabConstData::SetData("{}");
  engine::Device::data_folder = usual_folder_;
}

}  // namespace tests
