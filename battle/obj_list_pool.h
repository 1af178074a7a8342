#pragma once
#include "battle/managed_prefab.h"
#include "engine/assets.h"

// Ready instances of one template. It grows when all are in use, and never shrinks.
class ObjListPool : public Component {
 public:
  List<Ref<ManagedPrefab>> ObjList;
  engine::AssetRef Prefab;
  int Index = -1;          // where the next free one is looked for first
  int AvailableCount = 0;  // as counted; whether an instance is active is the truth

  void InitList(engine::AssetRef prefab, bool preload);
  void AddObj();
  void PreLoadAdd();  // stays active until Reset, with all it needs warmed up
  Ref<ManagedPrefab> GetObj(float t);
  void AvailableObject(int slot);  // that instance came back
  void TakeBack(ManagedPrefab& instance);
  void Reset();  // everything comes back
  void PreLoadEnd() { Reset(); }

 private:
  ManagedPrefab& Make();  // which is in the list, and knows it, before anything is asked of it
  int NewSlot();
};
