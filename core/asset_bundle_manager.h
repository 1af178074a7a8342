#pragma once
#include <map>
#include <unordered_map>

#include "core/asset_path_data.h"
#include "core/patch_header.h"
#include "core/singleton.h"
#include "engine/bundle.h"

namespace AssetBundles {

// Opens content bundles, keeps them open, and loads assets from them.
class AssetBundleManagerCore : public engine::Object {
 public:
  using Progress = Action<float>;  // gets the finished fraction, from 0 to 1

  AssetBundleManagerCore();

  std::map<std::string, Ref<engine::Bundle>> LoadedAssetBundles;
  QZ_AssetDatabase mAssetDatabase;
  Shared<engine::BundleManifest> BundleManifest;  // lists the dependencies of each bundle; null until downloaded

  // Loads the asset database, without which no asset is found in the bundles. Throws if the database is damaged.
  void SetupPreBuiltAssetPathData();

  // These two functions open the asset's bundle if necessary, and return null if that fails or no bundle has the asset.
  engine::AssetRef LoadAsset(std::string_view path, engine::AssetKind kind);
  engine::AssetRef LoadAsset_FromUniqueName(std::string_view name, engine::AssetKind kind);

  // These functions return an empty text if the asset database doesn't list the asset or the scene.
  std::string GetFullPathWithExt_By_PathKey(std::string_view path, engine::AssetKind kind) const;
  std::string FindAssetBundleName_FromUniqueAssetName(std::string_view scene_name) const;
  std::string GetSceneAssetFullPath(std::string_view scene_name) const;

  List<std::string> GetAllDependencies(const std::string& bundle_name, bool include_self) const;

  bool LoadBundle_WithAllDependencies(const std::string& bundle_name);
  Routine LoadBundle_WithAllDependencies_Async(
      std::string bundle_name, Progress progress = {}, Action<bool> completion = {});
  // If another bundle with this name is already loaded, the new one replaces it.
  void AddToLoadedAssetBundle(const std::string& bundle_name, Ref<engine::Bundle> bundle);
  void Unload(const std::string& bundle_name);  // also unloads the assets that were loaded from it
  void Clear();                                 // unloads all bundles, and clears the asset database

 private:
  engine::AssetRef LoadAsset_FromPathData(const AssetPathData* data, engine::AssetKind kind);
  const List<std::string>& NamesOfBundleAndDependencies(const std::string& bundle_name);
  Ref<engine::Bundle> FindLoaded(const std::string& bundle_name) const;
  Ref<engine::Bundle> LoadBundle(const std::string& bundle_name);
  Routine LoadBundleAsync(std::string bundle_name, Progress progress, Action<Ref<engine::Bundle>> completion);
  static std::string GetBundleFilePath_FromLocalDisk(const Patch* patch);

  std::unordered_map<std::string, List<std::string>> cached_names_;  // the results of NamesOfBundleAndDependencies
  Shared<engine::BundleManifest> cached_manifest_;                   // the manifest from which cached_names_ was made
};

class AssetBundleManager : public Singleton<AssetBundleManager> {
 public:
  static constexpr const char* AssetBundlesOutputDirName = "AssetBundles";
  static constexpr const char* AssetBundles_LocalDisk_DirName = "assetbundle";
  static constexpr const char* PATCH_HEADER_FN = "patch_header.json";

  // If not empty, bundles are read from this folder instead of the folder with the downloaded bundles.
  static inline std::string packed_folder;

  AssetBundleManagerCore Core;

  // Opens the bundle in this file. If that fails, or if the file's CRC is not `crc`, logs an error and returns an empty
  // reference. If `crc` is 0, the CRC is not checked.
  static Ref<engine::Bundle> LoadFromFile(const std::string& file, std::uint32_t crc);
};

}  // namespace AssetBundles

using AssetBundles::AssetBundleManager, AssetBundles::AssetBundleManagerCore;
