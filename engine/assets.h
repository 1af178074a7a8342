#pragma once
// What comes with the program or with its content, by path and kind.
#include <span>

#include "engine/scene.h"

namespace engine {

enum class AssetKind { Template, Sprite, Texture, Data, Audio, Text, Video, Font, Animation, Scene };

// Those of its files, the dot included. A file may answer to several kinds.
std::span<const std::string_view> Extensions(AssetKind kind);

struct Asset {
  std::string path;  // without extension
  std::string_view extension;
  std::string_view bytes;  // as long as somebody holds the asset

  std::string name() const { return path.substr(path.rfind('/') + 1); }
  bool Is(AssetKind kind) const;
  Template& AsTemplate() const;                // parsed on first use
  bool unloaded() const { return unloaded_; }  // with its bundle: caches let go of it

 private:
  friend class Bundle;
  std::shared_ptr<const std::string> file_;
  mutable std::shared_ptr<Template> template_;
  mutable bool unloaded_ = false;
};

class Bundle;

// The assets that are built into the program. They lie in one bundle file, "content/built_in" beside the program.
class Resources {
 public:
  static void Open(const std::string& file);                    // another one; empty for the usual one
  static AssetRef Load(std::string_view path, AssetKind kind);  // null when there is none
  static const Bundle* File();                                  // null when it is missing

  // Drops the assets that nobody holds. Who keeps pictures or sounds made from assets does the same when told.
  static void UnloadUnused();
  static inline Event<>& unloading_unused = *new Event<>;
};

// The asset of a path, wherever it comes from: a downloaded bundle, else what is built in. Widgets that name an asset
// look it up here; null when there is none.
AssetRef FindAsset(std::string_view path, AssetKind kind);
AssetRef FindAsset(std::string_view path);  // of any kind, as a component's field names it
// Asked first. Set by whoever knows which bundle holds a path.
inline AssetRef (*find_in_bundles)(std::string_view path, AssetKind kind) = nullptr;

// Moves on when a path may lead to another asset than before: who keeps what it found looks again.
inline unsigned asset_changes = 0;
inline void AssetsChanged() { ++asset_changes, Redraw(); }

}  // namespace engine
