#pragma once
#include <filesystem>
#include <fstream>

#include <unistd.h>

#include "core/packed_content.h"
#include "engine/bundle.h"

namespace tests {

// Creates a temporary folder. The destructor deletes the folder and its files.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "test-XXXXXX";
    if (!mkdtemp(pattern.data())) throw std::runtime_error("the test can't create a temporary folder");
    path_ = pattern;
  }
  ~TemporaryFolder() { std::filesystem::remove_all(path_); }
  std::string At(std::string_view name) const { return path_ / name; }  // the path of a file in the folder
  // Writes a file, and returns its path.
  std::string Write(std::string_view name, std::string_view bytes) const {
    std::filesystem::create_directories((path_ / name).parent_path());
    std::ofstream(path_ / name, std::ios::binary) << bytes;
    return path_ / name;
  }

 private:
  std::filesystem::path path_;
};

// Replaces the game's built-in assets by others, until this object is destroyed. Each asset has a path and contents:
// BuiltInAssets assets({{"Manager/Any.template", R"({"name": "Any"})"}});
class BuiltInAssets {
 public:
  explicit BuiltInAssets(const std::vector<engine::PackedAsset>& assets) {
    engine::Resources::Open(folder_.Write("built_in", engine::PackBundle("built_in", assets)));
  }
  ~BuiltInAssets() { engine::Resources::Open(""); }

 private:
  TemporaryFolder folder_;
};

using ::PackedContent;
// The folder with the files that a patch server offers for download.
inline std::filesystem::path PatchFolder() { return PackedContent::Folder(); }

}  // namespace tests
