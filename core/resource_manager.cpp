#include "core/resource_manager.h"

#include <filesystem>

#include "core/asset_bundle_manager.h"
#include "engine/scenes.h"

using engine::AssetKind, engine::AssetRef;

AssetRef ResourceManager::LoadAsset(const std::string& path, AssetKind kind, CacheCategory category) {
  if (const auto cached = CachedResourceDic.find(path); cached != CachedResourceDic.end()) {
    const AssetRef& asset = cached->second.Asset;
    if (!asset->unloaded()) return asset->Is(kind) ? asset : nullptr;
    CachedResourceDic.erase(cached);
  }
  AssetRef asset = AssetBundleManager::Instance().Core.LoadAsset(path, kind);
  if (!asset) asset = engine::Resources::Load(path, kind);
  AddToCache(path, asset, category);
  return asset;
}

void ResourceManager::AddToCache(const std::string& path, const AssetRef& asset, CacheCategory category) {
  if (asset && category != CacheCategory::None) CachedResourceDic.emplace(path, CachedAsset{category, asset});
}

void ResourceManager::ClearCache() {
  Clear();
  engine::Resources::UnloadUnused();
}

Ref<SceneObject> ResourceManager::InstantiatePrefab(const std::string& path, SceneObject* parent) {
  return InstantiatePrefab(LoadAsset(path, AssetKind::Template), parent);
}

Ref<SceneObject> ResourceManager::InstantiatePrefab(const AssetRef& prefab, SceneObject* parent) {
  if (!prefab) return nullptr;
  const Ref<SceneObject> instance = &prefab->AsTemplate().Instantiate(engine::Scenes::Active());
  if (instance && parent) instance->SetParent(*parent, /*keep_world=*/true);
  return instance;
}

Ref<SceneObject> ResourceManager::InstantiateAtCenter(const std::string& path, SceneObject& parent) {
  return InstantiateAtCenter(LoadAsset(path, AssetKind::Template), parent);
}

Ref<SceneObject> ResourceManager::InstantiateAtCenter(const AssetRef& prefab, SceneObject& parent) {
  if (!prefab) return nullptr;
  const Ref<SceneObject> instance = &prefab->AsTemplate().Instantiate(parent);
  if (instance) engine::ResetPlacement(*instance);
  return instance;
}

Ref<SceneObject> ResourceManager::InstantiateAsChild(const std::string& path, SceneObject& parent) {
  const AssetRef prefab = LoadAsset(path, AssetKind::Template);
  return prefab ? &prefab->AsTemplate().Instantiate(parent) : nullptr;
}

List<std::string> ResourceManager::GetResourceFileList(const std::string& path_in_assets) {
  const std::filesystem::path path = std::filesystem::path("Assets") / path_in_assets;
  List<std::string> found;
  if (!std::filesystem::is_directory(path.parent_path())) return found;
  for (const auto& entry : std::filesystem::directory_iterator(path.parent_path()))
    if (entry.path().filename().string().starts_with(path.stem().string() + "."))
      found.push_back(entry.path().generic_string());
  return found;
}
