#include "battle_view/obj_pool.h"

#include "app/scene_change_manager.h"
#include "battle/managed_prefab.h"
#include "core/resource_manager.h"

COMPONENT(ObjPool, Component) {}
COMPONENT(ResourceObjectPool, ObjPool) {}

static const Vector3 OutOfSight{0, -10, 0};

Ref<SceneObject> ObjPool::GetOBJ() {
  Ref<SceneObject> free_object;
  while (!free_object && !ObjQueue.empty()) {
    free_object = ObjQueue.front();
    ObjQueue.pop();
  }
  return free_object;
}

void ObjPool::ReturnOBJ(Ref<SceneObject> obj) {
  obj->SetActive(false);
  ObjQueue.push(obj);
}

void ObjPool::PreLoadEnd() {
  for (int remaining = Count(); remaining > 0; --remaining)
    if (const Ref<SceneObject> free_object = GetOBJ()) ReturnOBJ(free_object);  // ReturnOBJ hides the object
}

bool ResourceObjectPool::InitPool(const std::string& path, int count) {
  if (Prefab || path.empty()) return false;
  Prefab = ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template);
  NonObj = !Prefab;
  if (NonObj) return false;
  CreateQueue(count);
  return true;
}

void ResourceObjectPool::InitPool(engine::AssetRef prefab, int count) {
  Prefab = std::move(prefab);
  CreateQueue(count);
}

void ResourceObjectPool::CreateQueue(int count) {
  ObjQueue = {};
  objCount += count;
  for (; count > 0; --count) {
    SceneObject& instance = Prefab->AsTemplate().Instantiate(object());
    engine::SetWorldPosition(instance, OutOfSight);
    // While a scene is loading, the object is shown behind the loading screen, so that its assets are loaded, too.
    // PreLoadEnd hides the object again.
    instance.SetActive(SceneChangeManager::Instance().loading);
    ObjQueue.push(&instance);
  }
}

void ResourceObjectPool::Add(int count) {
  if (!Prefab) return;
  objCount += count;
  for (; count > 0; --count) {
    SceneObject& instance = Prefab->AsTemplate().Instantiate(object());
    if (const Ref managed = instance.Get<ManagedPrefab>()) managed->PreLoad();
    instance.position = OutOfSight;
    ReturnOBJ(&instance);
  }
}

void ResourceObjectPool::ReturnOBJ(Ref<SceneObject> obj) {
  obj->SetParent(object(), true);
  ObjPool::ReturnOBJ(obj);
}
