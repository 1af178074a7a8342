#pragma once
#include "battle/managed_prefab.h"
#include "engine/assets.h"

// A pool of instances of one template. It grows when all are in use, and never shrinks.
class ObjListPool : public Component {
 public:
  List<Ref<ManagedPrefab>> ObjList;
  engine::AssetRef Prefab;
  int Index = -1;          // the search for a free instance starts here
  int AvailableCount = 0;  // may be wrong: an instance is free when its object is inactive

  void InitList(engine::AssetRef prefab, bool preload);
  void AddObj();
  void PreLoadAdd();  // the new instance stays active until Reset, and loads all that it needs
  Ref<ManagedPrefab> GetObj(float t);
  void AvailableObject(int slot);  // call when the instance in this slot is free again
  void TakeBack(ManagedPrefab& instance);
  void Reset();  // takes back all instances
  void PreLoadEnd() { Reset(); }

 private:
  ManagedPrefab& Make();  // the instance is in the list before it is hidden or preloaded
  int NewSlot();
};
