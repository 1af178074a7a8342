#pragma once
// Bundles: files that hold many assets. Both the built-in and the downloaded content are stored in them.
#include <unordered_map>

#include "engine/assets.h"

namespace engine {

struct BundleLoad;

// An open bundle file. Its index is checked against the file's size, since bundles come from outside.
class Bundle : public Object {
 public:
  // Throws when the file is missing or damaged, or has another CRC than the given one. A CRC of 0 is not checked.
  static Bundle& Open(const std::string& file, std::uint32_t crc = 0);
  static Shared<BundleLoad> OpenOverFrames(const std::string& file, std::uint32_t crc = 0);
  static const std::vector<std::unique_ptr<Bundle>>& All() { return all_; }
  static void UnloadAll();  // unloads the assets, too, and cancels OpenOverFrames
  static std::uint32_t Crc(std::string_view bytes, std::uint32_t previous_crc = 0);

  // Opens a bundle that belongs to the caller and is not listed in All().
  static std::unique_ptr<Bundle> Read(const std::string& file);
  Bundle(std::shared_ptr<const std::string> file, const std::string& file_name);

  const std::string& name() const { return name_; }           // the name with which it was packed
  AssetRef Load(std::string_view full_path, AssetKind kind);  // path with extension; null when there is no such asset
  std::string FindScene(std::string_view scene_name) const;   // returns the full path, or an empty text
  const List<std::string_view>& paths() const { return paths_; }

  enum class Assets { Keep, Unload };  // what happens to the assets loaded from it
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
  Ref<Bundle> bundle;  // set when done; empty if opening failed, which is logged
};

struct PackedAsset {
  std::string path;  // full, with extension
  std::string bytes;
};
std::string PackBundle(std::string_view name, const std::vector<PackedAsset>& assets);

// Lists which other bundles each bundle needs. It is read from an asset, and stays valid when that is unloaded.
struct BundleManifest {
  struct Entry {
    std::string name;
    List<std::string> dependencies;  // direct ones
  };
  static constexpr std::string_view AssetPath = "AssetBundleManifest.asset";

  static Shared<BundleManifest> In(Bundle& bundle);  // null when the bundle holds none; throws when it is damaged

  List<Entry> bundles;

  // All bundles that a bundle needs, directly or indirectly, without itself and in the order of the manifest.
  List<std::string> AllDependencies(std::string_view name) const;
};

}  // namespace engine
