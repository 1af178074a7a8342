#pragma once
// Packs assets into the client's built-in file, and into bundles for the patch server.
#include <filesystem>
#include <map>
#include <set>

#include "engine/bundle.h"

namespace content {

class Packer {
 public:
  enum class Root { Table, Bundles };  // in the order of AssetPathData::AssetRootPathList

  // The path is the one that the game asks for, with its extension.
  void Add(const std::string& path, std::string bytes, Root root = Root::Bundles);
  // Films are in no bundle: the patch server offers them as files.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // Builds in all assets whose full path has one of these beginnings, and everything that they name. All others go into
  // the bundles. Tables always do, so that they can change without a new client.
  void WriteBuiltIn(const std::vector<std::string>& beginnings, const std::filesystem::path& file);
  // Writes the bundles, their manifest, the database of paths and the patch header. Deletes all other files in the
  // folder, except films.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Source {
    Root root;
    std::string bytes;
    bool built_in = false;
    bool IsInBundles() const { return !built_in || root == Root::Table; }
  };
  // Returns the paths of the assets and films that are named by a string in this asset.
  std::vector<std::string> AssetsNamedIn(const Source& source, std::string_view extension) const;

  std::map<std::string, Source> sources_;
  std::set<std::string> films_;
  std::map<std::string, std::vector<std::string>, std::less<>> by_path_;  // by path without extension
};

}  // namespace content
