#pragma once
// Packs assets into the file that is built into the client, and into bundles for the patch server.
#include <filesystem>
#include <map>
#include <set>

#include "engine/bundle.h"

namespace content {

class Packer {
 public:
  // An asset's root folder, as an index in AssetPathData::AssetRootPathList.
  enum class Root { Table, Bundles };

  // `path` is relative to the root, and has an extension: "UI/RenamePopup.template".
  void Add(const std::string& path, std::string bytes, Root root = Root::Bundles);
  // Films show cards in a fight. They are in no bundle: clients download them from the patch server as separate files.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // Packs the assets whose path begins with one of `path_prefixes`, such as "Assets/Bundles/UI/", and all assets that
  // they use. Must be called before WriteBundles, which leaves out the assets with these prefixes, except tables.
  void WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file);
  // Writes the bundles, and the files with which clients find them. Deletes all other files in the folder except films,
  // which another program records.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Asset {
    Root root;
    std::string bytes;
    bool is_built_in = false;
    // False for assets with one of the `path_prefixes` of WriteBuiltIn, since every client has them. Tables are an
    // exception, so that patches can change them. Other assets are built in only if an asset with such a prefix uses
    // them. They are in the bundles, too: an older client lacks them if no such asset used them when it was built.
    bool is_in_bundles = true;
  };
  // Returns the paths of the assets and films that this asset uses.
  std::vector<std::string> FindUsedAssets(const std::string& path, const Asset& asset) const;
  // Writes into the manifest, for each bundle, which other bundles it needs. `bundle_names` has the bundle of each
  // asset, by the asset's path.
  void AddDependencies(engine::BundleManifest& manifest, const std::map<std::string, std::string>& bundle_names) const;

  std::map<std::string, Asset> assets_;  // by path
  std::set<std::string> films_;          // paths
  // Assets refer to each other by paths without extension. Several assets and films can match such a reference.
  std::map<std::string, std::vector<std::string>, std::less<>> paths_by_reference_;
};

}  // namespace content
