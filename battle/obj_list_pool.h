#pragma once
#include "battle/managed_prefab.h"
#include "engine/assets.h"

// A pool of instances of one template. It grows when all instances are in use, and never shrinks.
class ObjListPool : public Component {
 public:
  List<Ref<ManagedPrefab>> ObjList;
  engine::AssetRef Prefab;
  int Index = -1;  // index in ObjList of the instance that GetObj tries first
  // The number of free instances. An instance becomes free through AvailableObject or Reset, but not by being hidden.
  int AvailableCount = 0;

  void InitList(engine::AssetRef prefab, bool preload);
  void AddObj();
  void PreLoadAdd();  // adds an instance that stays active until Reset, so that its assets are loaded
  // Takes a free instance, and shows it. A visual effect skips its first `skipped_seconds`.
  Ref<ManagedPrefab> GetObj(float skipped_seconds);
  void AvailableObject(int index);             // reports that ObjList[index] is free again
  void HideInstance(ManagedPrefab& instance);  // doesn't make the instance free
  void Reset();                                // hides all instances, and makes them free
  void PreLoadEnd() { Reset(); }

 private:
  ManagedPrefab& CreateInstance();
  int AddObjAndGetIndex();
};
