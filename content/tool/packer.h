#pragma once
// Packs assets into the file that is built into the client, and into bundles for the patch server.
#include <filesystem>
#include <map>
#include <set>

#include "engine/bundle.h"

namespace content {

class Packer {
 public:
  // The folder in which an asset's full path begins. In the order of AssetPathData::AssetRootPathList.
  enum class Root { Table, Bundles };

  // `path` is relative to the root, and has an extension: "UI/RenamePopup.template".
  void Add(const std::string& path, std::string bytes, Root root = Root::Bundles);
  // Films are in no bundle: clients download them from the patch server as separate files.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // Packs the assets whose full path begins with one of `path_prefixes`, and all assets that these refer to. To be
  // called before WriteBundles, which packs all others. Both functions pack the tables, so that these can change
  // without a new client.
  void WriteBuiltIn(const std::vector<std::string>& path_prefixes, const std::filesystem::path& file);
  // Writes the bundles, their manifest, the database of paths and the patch header. Deletes all other files in the
  // folder, except films.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Asset {
    Root root;
    std::string bytes;
    bool is_built_in = false;
    bool IsInBundles() const { return !is_built_in || root == Root::Table; }
  };
  // Returns the paths of the assets and films that the texts in this asset name.
  std::vector<std::string> FindReferences(const std::string& path, const Asset& asset) const;
  // Adds to each bundle the other bundles that its assets need. `bundle_names` has the bundle of each asset, by path.
  void AddDependencies(engine::BundleManifest& manifest, const std::map<std::string, std::string>& bundle_names) const;

  std::map<std::string, Asset> assets_;  // by path
  std::set<std::string> films_;          // paths
  // Assets refer to each other by paths without extension. Several assets and films can match such a reference.
  std::map<std::string, std::vector<std::string>, std::less<>> paths_by_reference_;
};

}  // namespace content
