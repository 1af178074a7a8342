#include "engine/assets.h"

#include <algorithm>
#include <filesystem>

#include "engine/bundle.h"
#include "engine/engine.h"

namespace engine {

std::span<const std::string_view> Extensions(AssetKind kind) {
  static constexpr std::string_view Templates[] = {".template"}, Scenes[] = {".scene"}, Pictures[] = {".png", ".jpg"},
                                    DataFiles[] = {".asset"}, Sounds[] = {".ogg", ".wav", ".mp3"},
                                    Texts[] = {".bytes", ".xml", ".txt", ".json"}, Videos[] = {".mp4"},
                                    Fonts[] = {".otf", ".ttf"}, Animations[] = {".controller", ".asset"};
  switch (kind) {
    case AssetKind::Template: return Templates;
    case AssetKind::Scene: return Scenes;
    case AssetKind::Sprite:
    case AssetKind::Texture: return Pictures;
    case AssetKind::Data: return DataFiles;
    case AssetKind::Audio: return Sounds;
    case AssetKind::Text: return Texts;
    case AssetKind::Video: return Videos;
    case AssetKind::Font: return Fonts;
    case AssetKind::Animation: return Animations;
  }
  return {};
}

bool Asset::Is(AssetKind kind) const { return std::ranges::count(Extensions(kind), extension); }

Template& Asset::AsTemplate() const {
  if (!template_) template_ = Template::Parse(bytes, path);
  return *template_;
}

// ---- built-in assets ----

static std::unique_ptr<Bundle>& built_in_bundle = *new std::unique_ptr<Bundle>;
static bool open_was_called = false;  // if the file is missing, BuiltInBundle must not call Open again

void Resources::Open(const std::string& file) {
  const std::string default_file = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content/built_in";
  open_was_called = true;
  built_in_bundle = nullptr;
  NotifyAssetsChanged();
  if (file.empty() && !std::filesystem::exists(default_file)) {
    Log("no content is built in: " + default_file + " is missing");
    return;
  }
  built_in_bundle = Bundle::Read(file.empty() ? default_file : file);
}

const Bundle* Resources::BuiltInBundle() {
  if (!open_was_called) Open("");
  return built_in_bundle.get();
}

AssetRef Resources::Load(std::string_view path, AssetKind kind) {
  if (!BuiltInBundle()) return nullptr;
  for (const std::string_view extension : Extensions(kind))
    if (AssetRef found = built_in_bundle->Load(std::string(path).append(extension), kind)) return found;
  return nullptr;
}

void Resources::UnloadUnused() {
  unloading_unused();
  if (built_in_bundle) built_in_bundle->UnloadUnused();
  for (const auto& bundle : Bundle::All()) bundle->UnloadUnused();
}

AssetRef FindAsset(std::string_view path, AssetKind kind) {
  if (path.empty()) return nullptr;
  if (AssetRef found = find_in_bundles ? find_in_bundles(path, kind) : nullptr) return found;
  return Resources::Load(path, kind);
}

AssetRef FindAsset(std::string_view path) {
  for (int kind = 0; kind < AssetKindCount; ++kind)
    if (AssetRef found = FindAsset(path, static_cast<AssetKind>(kind))) return found;
  return nullptr;
}

}  // namespace engine
