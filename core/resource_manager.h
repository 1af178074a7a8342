#pragma once
#include <unordered_map>

#include "core/singleton.h"
#include "engine/assets.h"

// Finds any asset of the game by its path: in the cache, then in the content bundles, then among the built-in assets.
class ResourceManager : public Singleton<ResourceManager> {
 public:
  enum class CacheCategory { None, Common };  // Common: cached until the next Clear

  // Null when there is no such asset.
  engine::AssetRef LoadAsset(
      const std::string& path, engine::AssetKind kind, CacheCategory category = CacheCategory::None);
  bool IsCached(const std::string& path) const { return CachedResourceDic.contains(path); }
  void Clear() { CachedResourceDic.clear(); }
  void ClearCache();  // also unloads all assets that are no longer used

  // Creates an object, which keeps its world position when it moves below the parent. Empty if there is no template.
  Ref<SceneObject> InstantiatePrefab(const std::string& path, SceneObject* parent);
  Ref<SceneObject> InstantiatePrefab(const engine::AssetRef& prefab, SceneObject* parent);
  // Creates an object at the parent's centre.
  Ref<SceneObject> InstantiateAtCenter(const engine::AssetRef& prefab, SceneObject& parent);
  Ref<SceneObject> InstantiateAtCenter(const std::string& path, SceneObject& parent);
  Ref<SceneObject> InstantiateIn(const std::string& path, SceneObject& parent);  // keeps the position of its template

  // The files with this name and any extension, below the folder "Assets" of a development tree.
  static List<std::string> GetResourceFileList(const std::string& file_name);

 private:
  struct CachedAsset {
    CacheCategory ResCat;
    engine::AssetRef Asset;
  };
  void AddToCache(const std::string& path, const engine::AssetRef& asset, CacheCategory category);

  std::unordered_map<std::string, CachedAsset> CachedResourceDic;
};
