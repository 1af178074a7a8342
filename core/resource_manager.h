#pragma once
#include <unordered_map>

#include "core/singleton.h"
#include "engine/assets.h"

// Every asset of the game by its path: kept ones first, then the downloaded content, then what is built in.
class ResourceManager : public Singleton<ResourceManager> {
 public:
  enum class CacheCategory { None, Common };  // Common is kept until the next Clear

  // Null when there is none.
  engine::AssetRef LoadAsset(
      const std::string& path, engine::AssetKind kind, CacheCategory category = CacheCategory::None);
  bool IsCached(const std::string& path) const { return CachedResourceDic.contains(path); }
  void Clear() { CachedResourceDic.clear(); }
  void ClearCache();  // and lets go of all assets that nobody uses

  // A new object, which keeps its place in the world when it goes below the parent. Empty when there is no template.
  Ref<SceneObject> InstantiatePrefab(const std::string& path, SceneObject* parent);
  Ref<SceneObject> InstantiatePrefab(const engine::AssetRef& prefab, SceneObject* parent);
  // A new one at the parent's centre.
  Ref<SceneObject> InstantiateAtCenter(const engine::AssetRef& prefab, SceneObject& parent);
  Ref<SceneObject> InstantiateAtCenter(const std::string& path, SceneObject& parent);
  Ref<SceneObject> InstantiateIn(const std::string& path, SceneObject& parent);  // stands there as its template says

  // Below the folder "Assets" of a development tree: the files named like that one, whatever their extension.
  static List<std::string> GetResourceFileList(const std::string& file_name);

 private:
  struct CachedAsset {
    CacheCategory ResCat;
    engine::AssetRef Asset;
  };
  void AddToCache(const std::string& path, const engine::AssetRef& asset, CacheCategory category);

  std::unordered_map<std::string, CachedAsset> CachedResourceDic;
};
