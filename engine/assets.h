#pragma once
// Assets: templates, pictures, sounds and other content, found by path and kind.
#include <span>

#include "engine/scene.h"

namespace engine {

enum class AssetKind { Template, Sprite, Texture, Data, Audio, Text, Video, Font, Animation, Scene };
constexpr int AssetKindCount = static_cast<int>(AssetKind::Scene) + 1;

// The file extensions of a kind, including the dot. Several kinds may share an extension.
std::span<const std::string_view> Extensions(AssetKind kind);

struct Asset {
  std::string path;            // without extension
  std::string_view extension;  // with the dot
  std::string_view bytes;      // valid as long as the asset exists

  std::string name() const { return path.substr(path.rfind('/') + 1); }
  bool Is(AssetKind kind) const;
  Template& AsTemplate() const;                // parsed on first use
  bool unloaded() const { return unloaded_; }  // whether Bundle::Unload has unloaded the asset: caches must drop it

 private:
  friend class Bundle;
  std::shared_ptr<const std::string> file_bytes_;  // the content of the bundle file; `bytes` is a part of it
  mutable std::shared_ptr<Template> template_;
  mutable bool unloaded_ = false;
};

class Bundle;

// The assets that come with the program. They are in the bundle file "content/built_in" in the program's folder.
class Resources {
 public:
  // Loads the assets from the bundle file `file`, or from "content/built_in" if `file` is empty.
  static void Open(const std::string& file);
  static AssetRef Load(std::string_view path, AssetKind kind);  // null when there is no such asset
  static const Bundle* BuiltInBundle();                         // null when its file is missing

  // Raises unloading_unused, so that caches release the assets that they no longer need. Then frees all assets to which
  // no AssetRef is left, including those of downloaded bundles.
  static void UnloadUnused();
  static inline Event<>& unloading_unused = *new Event<>;
};

// Searches the downloaded bundles, then the built-in assets. Returns null when there is no such asset.
AssetRef FindAsset(std::string_view path, AssetKind kind);
// Finds an asset of any kind. This is for the AssetRef fields of components, since templates contain only the paths of
// the assets, and not their kinds.
AssetRef FindAsset(std::string_view path);
// Searches the downloaded bundles. The game sets this function, since it knows in which bundle each asset is.
inline AssetRef (*find_in_bundles)(std::string_view path, AssetKind kind) = nullptr;

// Increased whenever a path may lead to a different asset than before. Caches remember this number, and search for
// their assets again when it has changed.
inline unsigned asset_change_count = 0;
inline void NotifyAssetsChanged() {
  ++asset_change_count;
  RequestRedraw();
}

}  // namespace engine
