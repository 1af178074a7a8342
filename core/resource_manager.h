#pragma once
#include <unordered_map>

#include "core/singleton.h"
#include "engine/assets.h"

// Finds any asset of the game by its path: in the cache, then in the content bundles, then among the built-in assets.
class ResourceManager : public Singleton<ResourceManager> {
 public:
  enum class CacheCategory { None, Common };  // None: not cached; Common: cached until Clear or ClearCache is called

  // Returns null if there is no such asset.
  engine::AssetRef LoadAsset(
      const std::string& path, engine::AssetKind kind, CacheCategory category = CacheCategory::None);
  bool IsCached(const std::string& path) const { return CachedResourceDic.contains(path); }
  void Clear() { CachedResourceDic.clear(); }
  void ClearCache();  // like Clear, but then also unloads all assets to which no AssetRef is left

  // The Instantiate functions create an object from a template. They return an empty reference if there is no such
  // template.

  // Creates the object as a child of `parent`. The template's position is used as the world position, not as the
  // position relative to the parent. If `parent` is null, the object is added to the active scene.
  Ref<SceneObject> InstantiatePrefab(const std::string& path, SceneObject* parent);
  Ref<SceneObject> InstantiatePrefab(const engine::AssetRef& prefab, SceneObject* parent);
  // Creates the object as a child of `parent`, and resets its position, rotation and scale.
  Ref<SceneObject> InstantiateAtCenter(const engine::AssetRef& prefab, SceneObject& parent);
  Ref<SceneObject> InstantiateAtCenter(const std::string& path, SceneObject& parent);
  // Creates the object as a child of `parent`, at the local position that the template gives.
  Ref<SceneObject> InstantiateAsChild(const std::string& path, SceneObject& parent);

  // Returns all files in the folder "Assets" that have this path, whatever their extension. Only developers have this
  // folder. Without it, the list is empty.
  static List<std::string> GetResourceFileList(const std::string& path_in_assets);

 private:
  struct CachedAsset {
    CacheCategory ResCat;
    engine::AssetRef Asset;
  };
  void AddToCache(const std::string& path, const engine::AssetRef& asset, CacheCategory category);

  std::unordered_map<std::string, CachedAsset> CachedResourceDic;
};
