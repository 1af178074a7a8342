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
  // Adds a film, which is a video of a card in a fight, to the list with which clients find assets. The film itself is
  // not packed: clients download it from the patch server as a separate file.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // Writes the file that is built into the client. It contains the assets whose full path begins with one of
  // `path_prefixes`, such as "Assets/Bundles/UI/", and all assets that they use. Must be called before WriteBundles,
  // which leaves out some of these assets (see Asset::is_in_bundles).
  void WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file);
  // Writes the bundles, and two files that list them for the clients: the manifest and the patch header. Deletes all
  // other files in the folder, except the films that another program has stored there.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Asset {
    Root root;
    std::string bytes;
    bool is_built_in = false;
    // Whether WriteBundles packs the asset. False for the assets that WriteBuiltIn selects by their path, since all
    // clients contain them. Always true for tables, so that patches can change them. Also true for assets that are
    // built in only because other assets use them, since older clients may lack them.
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
