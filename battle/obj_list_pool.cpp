#include "battle/obj_list_pool.h"

#include <algorithm>

COMPONENT(ObjListPool, Component) {}

void ObjListPool::InitList(engine::AssetRef prefab, bool preload) {
  ObjList.clear();
  Prefab = std::move(prefab);
  preload ? PreLoadAdd() : AddObj();
  Index = 0;
}

ManagedPrefab& ObjListPool::Make() {
  SceneObject& made = Prefab->AsTemplate().Instantiate(object());
  auto* managed = made.Get<ManagedPrefab>();
  return managed ? *managed : made.Add<DefultManagedPrefab>();
}

void ObjListPool::Keep(ManagedPrefab& made) {
  made.ListPool = this;
  made.ManagedIndex = static_cast<int>(ObjList.size());
  ObjList.push_back(&made);
  ++AvailableCount;
}

void ObjListPool::AddObj() {
  ManagedPrefab& made = Make();
  made.object().SetActive(false);
  Keep(made);
}

void ObjListPool::PreLoadAdd() {
  ManagedPrefab& made = Make();
  made.PreLoad();
  Keep(made);
}

int ObjListPool::NewSlot() {
  AddObj();
  return static_cast<int>(ObjList.size()) - 1;
}

Ref<ManagedPrefab> ObjListPool::GetObj(float t) {
  if (AvailableCount <= 0 || Index == -1) {
    Index = NewSlot();
  } else if (ObjList[static_cast<size_t>(Index)]->object().active()) {
    const auto free =
        std::ranges::find_if(ObjList, [](const Ref<ManagedPrefab>& one) { return !one->object().active(); });
    Index = free == ObjList.end() ? NewSlot() : static_cast<int>(free - ObjList.begin());
  }
  const Ref<ManagedPrefab> taken = ObjList[static_cast<size_t>(Index)];
  Index = (Index + 1) % static_cast<int>(ObjList.size());
  --AvailableCount;
  taken->object().SetActive(true);
  taken->SetActive(t);
  return taken;
}

void ObjListPool::AvailableObject(int slot) {
  if (AvailableCount <= 0) Index = slot;
  ++AvailableCount;
}

void ObjListPool::TakeBack(ManagedPrefab& instance) {
  instance.object().SetActive(false);
  instance.object().SetParent(object(), true);
  instance.object().scale = Vector3{1, 1, 1};
}

void ObjListPool::Reset() {
  for (const Ref<ManagedPrefab>& one : List<Ref<ManagedPrefab>>(ObjList)) {
    one->object().SetActive(false);
    one->object().SetParent(object(), true);
  }
  Index = 0;
  AvailableCount = static_cast<int>(ObjList.size());
}
