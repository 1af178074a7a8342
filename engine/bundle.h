#pragma once
// Bundles: files that hold many assets. Both the built-in and the downloaded content are stored in them.
#include <unordered_map>

#include "engine/assets.h"

namespace engine {

struct BundleLoad;

// The content of a bundle file, in memory.
class Bundle : public Object {
 public:
  // Throws when the file is missing or damaged, or when its CRC-32 isn't `crc`. If `crc` is 0, it is not checked.
  static Bundle& Open(const std::string& file, std::uint32_t crc = 0);
  // Like Open, but reads only a part of the file in each frame, so that the game doesn't stop meanwhile. Logs errors
  // instead of throwing them.
  static Shared<BundleLoad> OpenOverFrames(const std::string& file, std::uint32_t crc = 0);
  static const std::vector<std::unique_ptr<Bundle>>& All() { return all_; }
  static void UnloadAll();  // unloads all bundles and their assets, and cancels each running OpenOverFrames
  // Returns the CRC-32 of the bytes. For data in several parts, pass the result for the earlier parts as
  // `previous_crc`.
  static std::uint32_t Crc(std::string_view bytes, std::uint32_t previous_crc = 0);

  // Read and the constructor make a bundle that belongs to the caller and is not listed in All(). Both throw if the
  // file is damaged. The constructor uses `file_name` only for the error message.
  static std::unique_ptr<Bundle> Read(const std::string& file);
  Bundle(std::shared_ptr<const std::string> file_bytes, const std::string& file_name);

  const std::string& name() const { return name_; }  // as stored in the file
  // `full_path` has an extension. Returns null if there is no such asset.
  AssetRef Load(std::string_view full_path, AssetKind kind);
  // Returns the full path of the scene, or an empty text if there is no such scene.
  std::string FindScene(std::string_view scene_name) const;
  const List<std::string_view>& paths() const { return paths_; }

  // What the function Unload does with the assets that were loaded from the bundle. The value Keep leaves them as they
  // are. The value Unload marks them as unloaded(), so that caches release them.
  enum class Assets { Keep, Unload };
  // Removes the bundle from All() and destroys it. Assets that were loaded from it stay valid as long as an AssetRef
  // refers to them.
  void Unload(Assets loaded_assets);
  void UnloadUnused();  // frees the loaded assets to which only this bundle still refers

 private:
  friend Routine OpenInSteps(std::string file, std::uint32_t crc, Shared<BundleLoad> load);
  static Bundle& AddToAll(std::unique_ptr<Bundle> opened);
  static inline std::vector<std::unique_ptr<Bundle>>& all_ = *new std::vector<std::unique_ptr<Bundle>>;

  std::shared_ptr<const std::string> file_bytes_;
  std::string name_;
  List<std::string_view> paths_;                                     // in the order of the file
  std::unordered_map<std::string_view, std::string_view> contents_;  // by path
  std::unordered_map<std::string_view, AssetRef> loaded_;            // by path
};

// The progress of OpenOverFrames.
struct BundleLoad {
  float progress = 0;  // 0 ... 1
  bool done = false;
  Ref<Bundle> bundle;  // set when done; stays empty if opening failed or was cancelled
};

struct PackedAsset {
  std::string path;  // full, with extension
  std::string bytes;
};
// Returns the content of a bundle file with these assets.
std::string PackBundle(std::string_view name, const std::vector<PackedAsset>& assets);

// Lists which other bundles each bundle needs.
struct BundleManifest {
  struct Entry {
    std::string name;
    List<std::string> dependencies;  // only direct ones
  };
  static constexpr std::string_view AssetPath = "AssetBundleManifest.asset";

  // Reads the manifest from the bundle. Returns null if the bundle has no manifest, and throws if the manifest is
  // damaged.
  static Shared<BundleManifest> ReadFrom(Bundle& bundle);

  List<Entry> bundles;

  // Returns the direct and indirect dependencies of the bundle `name`, in the order of the manifest. The bundle itself
  // is not included.
  List<std::string> AllDependencies(std::string_view name) const;
};

}  // namespace engine
