#pragma once
// Temporary folders, and content that a test provides itself.
#include <filesystem>
#include <fstream>

#include <unistd.h>

#include "core/packed_content.h"
#include "engine/bundle.h"

namespace tests {

// A temporary folder, removed with this object.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "test-XXXXXX";
    if (!mkdtemp(pattern.data())) throw std::runtime_error("no folder for the test");
    path_ = pattern;
  }
  ~TemporaryFolder() { std::filesystem::remove_all(path_); }
  std::string At(std::string_view name) const { return path_ / name; }
  std::string Write(std::string_view name, std::string_view bytes) const {
    std::filesystem::create_directories((path_ / name).parent_path());
    std::ofstream(path_ / name, std::ios::binary) << bytes;
    return path_ / name;
  }

 private:
  std::filesystem::path path_;
};

// Replaces the built-in assets while this object exists. Example:
// const BuiltInAssets assets({{"Manager/Any.template", R"({"name": "Any"})"}});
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
inline std::filesystem::path PackedFolder() { return PackedContent::Folder(); }

}  // namespace tests
