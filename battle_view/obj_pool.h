#pragma once
#include <queue>

#include "engine/assets.h"
#include "engine/engine.h"

// Keeps objects for reuse. Not used at present: battles use ObjListPool.
class ObjPool : public Component {
 public:
  std::queue<Ref<SceneObject>> ObjQueue;  // the objects that are free

  void InitQueue(std::queue<Ref<SceneObject>> queue) { ObjQueue = std::move(queue); }
  int Count() const { return static_cast<int>(ObjQueue.size()); }
  Ref<SceneObject> GetOBJ();  // empty if no object is left; skips destroyed objects
  virtual void ReturnOBJ(Ref<SceneObject> obj);
  // Hides the free objects. Call this after loading. Until then, the objects are shown behind the loading screen, so
  // that their assets are loaded.
  void PreLoadEnd();
};

// A pool of copies of a template. Not used at present.
class ResourceObjectPool : public ObjPool {
 public:
  engine::AssetRef Prefab;
  bool NonObj = false;  // the template could not be loaded
  int objCount = 0;     // number of objects that the pool has created so far

  bool InitPool(const std::string& path, int count);  // false if there already is a template, or `path` can't be loaded
  void InitPool(engine::AssetRef prefab, int count);
  void Add(int count);
  void ReturnOBJ(Ref<SceneObject> obj) override;

 private:
  void CreateQueue(int count);
};
