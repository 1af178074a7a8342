#pragma once
// Files that hold many assets: what is built in, and the content that is downloaded.
#include <unordered_map>

#include "engine/assets.h"

namespace engine {

struct BundleLoad;

// An open file of assets. Its contents are checked against the file's size, since bundles come from outside.
class Bundle : public Object {
 public:
  // Throws when the file is missing or damaged, or when its CRC is not the given one; 0 leaves that unchecked.
  static Bundle& Open(const std::string& file, std::uint32_t crc = 0);
  static Shared<BundleLoad> OpenOverFrames(const std::string& file, std::uint32_t crc = 0);
  static const std::vector<std::unique_ptr<Bundle>>& All() { return all_; }
  static void UnloadAll();  // with their assets; those that are being opened are given up
  static std::uint32_t Crc(std::string_view bytes, std::uint32_t of_those_before = 0);

  // One that is in no list, and belongs to its holder.
  static std::unique_ptr<Bundle> Read(const std::string& file);
  Bundle(std::shared_ptr<const std::string> file, const std::string& file_name);

  const std::string& name() const { return name_; }           // as it was packed
  AssetRef Load(std::string_view full_path, AssetKind kind);  // with extension; null when it has none such
  std::string FindScene(std::string_view scene_name) const;   // its full path; empty when it has none
  const List<std::string_view>& paths() const { return paths_; }

  enum class Assets { Stay, Go };  // those that were loaded from it
  void Unload(Assets loaded);
  void UnloadUnused();

 private:
  friend Routine OpenInSteps(std::string file, std::uint32_t crc, Shared<BundleLoad> load);
  static Bundle& Add(std::unique_ptr<Bundle> opened);
  static inline std::vector<std::unique_ptr<Bundle>>& all_ = *new std::vector<std::unique_ptr<Bundle>>;

  std::shared_ptr<const std::string> file_;
  std::string name_;
  List<std::string_view> paths_;  // in the order of the file
  std::unordered_map<std::string_view, std::string_view> contents_;
  std::unordered_map<std::string_view, AssetRef> loaded_;
};

// A bundle that is being opened.
struct BundleLoad {
  float progress = 0;  // 0 ... 1
  bool done = false;
  Ref<Bundle> bundle;  // when done; empty when it could not be opened, which was logged
};

struct PackedAsset {
  std::string path;  // full, with extension
  std::string bytes;
};
std::string PackBundle(std::string_view name, const std::vector<PackedAsset>& assets);

// Which bundles need which. It is an asset of its own bundle, and stays when that is unloaded.
struct BundleManifest {
  struct Entry {
    std::string name;
    List<std::string> dependencies;  // direct ones
  };
  static constexpr std::string_view AssetPath = "AssetBundleManifest.asset";

  static Shared<BundleManifest> In(Bundle& bundle);  // null when it holds none; throws when that is damaged

  List<Entry> bundles;

  // All that a bundle needs, directly or not, in the order of the manifest and without itself.
  List<std::string> AllDependencies(std::string_view name) const;
};

}  // namespace engine
