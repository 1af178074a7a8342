#pragma once
// Puts assets into the file that is built in, and into bundles with all that a client needs to find them there.
#include <filesystem>
#include <map>
#include <set>

#include "engine/bundle.h"

namespace content {

class Packer {
 public:
  enum class Root { Table, Bundles };  // in the order of the client's content roots

  // The path is the one by which the game asks for it, with its extension.
  void Add(const std::string& path, std::string bytes, Root root = Root::Bundles);
  // One that the patch server offers by itself, in no bundle.
  void AddFilm(const std::string& path);
  bool Has(const std::string& path_without_extension) const;

  // What lies at a full path that begins like one of these is built in, with all that it names. The rest goes into the
  // bundles, and so do all tables: they may change without a new program.
  void WriteBuiltIn(const std::vector<std::string>& beginnings, const std::filesystem::path& file);
  // With their manifest, the database of paths and the patch header. Files that are no longer needed go.
  void WriteBundles(const std::filesystem::path& folder) const;

 private:
  struct Source {
    Root root;
    std::string bytes;
    bool built_in = false;
    bool IsInBundles() const { return !built_in || root == Root::Table; }
  };
  // The assets whose paths stand in this one as texts.
  std::vector<std::string> NamedIn(const Source& source, std::string_view extension) const;

  std::map<std::string, Source> sources_;
  std::set<std::string> films_;
  std::map<std::string, std::vector<std::string>, std::less<>> by_path_;  // without extension
};

}  // namespace content
