#include "battle/obj_list_pool.h"

#include <algorithm>

COMPONENT(ObjListPool, Component) {}

void ObjListPool::InitList(engine::AssetRef prefab, bool preload) {
  ObjList.clear();
  Prefab = std::move(prefab);
  if (preload) {
    PreLoadAdd();
  } else {
    AddObj();
  }
  Index = 0;
}

ManagedPrefab& ObjListPool::CreateInstance() {
  SceneObject& instance = Prefab->AsTemplate().Instantiate(object());
  const Ref found = instance.Get<ManagedPrefab>();
  ManagedPrefab& managed = found ? *found : instance.Add<DefultManagedPrefab>();
  managed.ListPool = this;
  managed.ManagedIndex = static_cast<int>(ObjList.size());
  ObjList.push_back(&managed);
  ++AvailableCount;
  return managed;
}

void ObjListPool::AddObj() { CreateInstance().SetObjectActive(false); }
void ObjListPool::PreLoadAdd() { CreateInstance().PreLoad(); }

int ObjListPool::AddObjAndGetIndex() {
  AddObj();
  return static_cast<int>(ObjList.size()) - 1;
}

static bool IsFree(const Ref<ManagedPrefab>& instance) { return instance && !instance->object().active(); }

Ref<ManagedPrefab> ObjListPool::GetObj(float skipped_seconds) {
  if (AvailableCount <= 0 || Index == -1) {
    Index = AddObjAndGetIndex();
  } else if (!IsFree(ObjList[Index])) {
    const auto free = std::ranges::find_if(ObjList, IsFree);
    Index = free == ObjList.end() ? AddObjAndGetIndex() : static_cast<int>(free - ObjList.begin());
  }
  const Ref<ManagedPrefab> taken = ObjList[Index];
  Index = (Index + 1) % static_cast<int>(ObjList.size());
  --AvailableCount;
  taken->SetObjectActive(true);
  taken->SetActive(skipped_seconds);
  return taken;
}

void ObjListPool::AvailableObject(int index) {
  if (AvailableCount <= 0) Index = index;
  ++AvailableCount;
}

void ObjListPool::HideInstance(ManagedPrefab& instance) {
  instance.SetObjectActive(false);
  instance.object().SetParent(object(), true);
  instance.object().scale = Vector3{1, 1, 1};
}

void ObjListPool::Reset() {
  for (const Ref<ManagedPrefab>& instance : List<Ref<ManagedPrefab>>(ObjList)) {
    if (instance) instance->SetObjectActive(false);
    if (instance) instance->object().SetParent(object(), true);  // hiding an instance can destroy it
  }
  Index = 0;
  AvailableCount = static_cast<int>(ObjList.size());
}
