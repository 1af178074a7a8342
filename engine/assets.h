#pragma once
// Files that come with the program or with its content, by path and kind.
#include "engine/scene.h"

namespace engine {

enum class AssetKind { Template, Sprite, Texture, Data, Audio, Text, Video, Font, Animation };

struct Asset {
  std::string path;  // without extension
  AssetKind kind{};
  std::string bytes;

  std::string name() const { return path.substr(path.rfind('/') + 1); }
  Template& AsTemplate() const;  // parsed on first use

 private:
  mutable std::shared_ptr<Template> template_;
};
using AssetRef = std::shared_ptr<const Asset>;

// What is built in lies in one folder, whose files are named path.kind.extension.
class Resources {
 public:
  static void SetFolder(const std::string& folder);
  static AssetRef Load(std::string_view path, AssetKind kind);  // null when there is none
};

// The asset of a path, wherever it comes from: an opened bundle, else what is built in. Widgets that name an asset
// look it up here; null when there is none.
AssetRef FindAsset(std::string_view path, AssetKind kind);

}  // namespace engine
