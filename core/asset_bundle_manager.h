#pragma once
#include <map>
#include <unordered_map>

#include "core/asset_path_data.h"
#include "core/patch_header.h"
#include "core/singleton.h"
#include "engine/bundle.h"

namespace AssetBundles {

// The downloaded bundles that are open, and the way from a resource path to the asset in them.
class AssetBundleManagerCore : public engine::Object {
 public:
  using Progress = Action<float>;  // 0 ... 1

  AssetBundleManagerCore();

  std::map<std::string, Ref<engine::Bundle>> LoadedAssetBundles;
  QZ_AssetDatabase mAssetDatabase;
  Shared<engine::BundleManifest> BundleManifest;  // none until the patch server was asked

  // Paths lead into the bundles from here on. Throws when the stored database is damaged.
  void SetupPreBuiltAssetPathData();

  // Each opens the bundle first, with all that it needs. Null when no bundle has the asset.
  engine::AssetRef LoadAsset(std::string_view path, engine::AssetKind kind);
  engine::AssetRef LoadAsset_FromUniqueName(std::string_view name, engine::AssetKind kind);

  // Empty when there is none.
  std::string GetFullPathWithExt_By_PathKey(std::string_view path, engine::AssetKind kind) const;
  std::string FindAssetBundleName_FromUniqueAssetName(std::string_view scene_name) const;
  std::string GetSceneAssetFullPath(std::string_view scene_name) const;

  List<std::string> GetAllDependencies(const std::string& bundle_name, bool include_self) const;

  bool LoadBundle_WithAllDependencies(const std::string& bundle_name);
  Routine LoadBundle_WithAllDependencies_Async(
      std::string bundle_name, Progress progress = {}, Action<bool> completion = {});
  void AddToLoadedAssetBundle(const std::string& bundle_name, Ref<engine::Bundle> bundle);  // replaces one of that name
  void Unload(const std::string& bundle_name);  // with all that was loaded from it
  void Clear();                                 // all of them, and the database

 private:
  engine::AssetRef LoadAsset_FromPathData(const AssetPathData* data, engine::AssetKind kind);
  const List<std::string>& Needed(const std::string& bundle_name);  // itself and its dependencies
  Ref<engine::Bundle> Loaded(const std::string& bundle_name) const;
  Ref<engine::Bundle> LoadBundle(const std::string& bundle_name);
  Routine LoadBundleAsync(std::string bundle_name, Progress progress, Action<Ref<engine::Bundle>> completion);
  static std::string GetBundleFilePath_FromLocalDisk(const Patch* patch);

  Shared<engine::BundleManifest> needed_by_;  // the manifest that says so
  std::unordered_map<std::string, List<std::string>> needed_;
};

class AssetBundleManager : public Singleton<AssetBundleManager> {
 public:
  static constexpr const char* AssetBundlesOutputDirName = "AssetBundles";
  static constexpr const char* AssetBundles_LocalDisk_DirName = "assetbundle";
  static constexpr const char* PATCH_HEADER_FN = "patch_header.json";

  static inline std::string packed;  // the folder with all of them, when they were not downloaded

  AssetBundleManagerCore Core;

  // Empty when it can't be opened, which is logged.
  static Ref<engine::Bundle> LoadFromFile(const std::string& file, std::uint32_t crc);
};

}  // namespace AssetBundles

using AssetBundles::AssetBundleManager, AssetBundles::AssetBundleManagerCore;
