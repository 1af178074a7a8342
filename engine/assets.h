#pragma once
// Assets: templates, pictures, sounds and other content, found by path and kind.
#include <span>

#include "engine/scene.h"

namespace engine {

enum class AssetKind { Template, Sprite, Texture, Data, Audio, Text, Video, Font, Animation, Scene };

// The file extensions of a kind, including the dot. Several kinds may share an extension.
std::span<const std::string_view> Extensions(AssetKind kind);

struct Asset {
  std::string path;  // without extension
  std::string_view extension;
  std::string_view bytes;  // valid while somebody holds the asset

  std::string name() const { return path.substr(path.rfind('/') + 1); }
  bool Is(AssetKind kind) const;
  Template& AsTemplate() const;                // parsed on first use
  bool unloaded() const { return unloaded_; }  // its bundle was unloaded: caches drop it

 private:
  friend class Bundle;
  std::shared_ptr<const std::string> file_;
  mutable std::shared_ptr<Template> template_;
  mutable bool unloaded_ = false;
};

class Bundle;

// The assets that come with the program, in the bundle file "content/built_in" beside it.
class Resources {
 public:
  static void Open(const std::string& file);                    // uses another bundle file; empty for the default one
  static AssetRef Load(std::string_view path, AssetKind kind);  // null when there is none
  static const Bundle* BuiltInBundle();                         // null when it is missing

  // Frees the assets that nobody holds. Caches of pictures and sounds listen to `unloading_unused`, and do the same.
  static void UnloadUnused();
  static inline Event<>& unloading_unused = *new Event<>;
};

// Finds an asset in the downloaded bundles or else among the built-in ones. Returns null when there is none.
AssetRef FindAsset(std::string_view path, AssetKind kind);
AssetRef FindAsset(std::string_view path);  // of any kind, for the AssetRef fields of components
// Searches the downloaded bundles. Set by the game, which knows which bundle holds a path.
inline AssetRef (*find_in_bundles)(std::string_view path, AssetKind kind) = nullptr;

// Raised when a path may lead to a different asset than before. Caches compare it to know when to search again.
inline unsigned asset_changes = 0;
inline void NotifyAssetsChanged() {
  ++asset_changes;
  Redraw();
}

}  // namespace engine
