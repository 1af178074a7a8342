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
  // Adds a film, which is a video of a card in a fight, to the asset database. Films are not packed into bundles:
  // clients download each film from the patch server as a separate file.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // Packs the assets whose full path, such as "Assets/Bundles/UI/RenamePopup.template", begins with one of
  // `path_prefixes`, and all assets that they use. Must be called before WriteBundles, which then leaves out the assets
  // with these prefixes, except tables.
  void WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file);
  // Writes the bundles, and two files that list them for the clients: the manifest and the patch header. Deletes all
  // other files in the folder, except the films that another program has stored there.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Asset {
    Root root;
    std::string bytes;
    bool is_built_in = false;
    // Whether WriteBundles packs the asset. It leaves out the assets that WriteBuiltIn selects by their path, since all
    // clients contain them. But it packs all tables, so that patches can change them. It also packs assets that are
    // built in only because other assets use them, since older clients may not contain them.
    bool is_in_bundles = true;
  };
  // Returns the paths of the assets and films that this asset uses.
  std::vector<std::string> FindUsedAssets(const std::string& path, const Asset& asset) const;
  // Adds to the manifest which other bundles each bundle needs. `bundle_of_asset` contains the name of each asset's
  // bundle, by the asset's path.
  void AddDependencies(
      engine::BundleManifest& manifest, const std::map<std::string, std::string>& bundle_of_asset) const;

  std::map<std::string, Asset> assets_;  // by path
  std::set<std::string> films_;          // paths
  // Assets refer to each other by paths without extension. Several assets and films can match such a reference.
  std::map<std::string, std::vector<std::string>, std::less<>> paths_by_reference_;
};

}  // namespace content
