#include "engine/assets.h"

namespace engine {

Template& Asset::AsTemplate() const {
  if (!template_) template_ = Template::Parse(bytes, path);
  return *template_;
}

void Resources::SetFolder(const std::string&) {}
AssetRef Resources::Load(std::string_view, AssetKind) { return nullptr; }
AssetRef FindAsset(std::string_view path, AssetKind kind) { return Resources::Load(path, kind); }

}  // namespace engine
