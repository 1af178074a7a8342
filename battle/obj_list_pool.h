#pragma once
#include "battle/managed_prefab.h"
#include "engine/assets.h"

// A pool of instances of one template. It grows when all instances are in use, and never shrinks.
class ObjListPool : public Component {
 public:
  List<Ref<ManagedPrefab>> ObjList;
  engine::AssetRef Prefab;
  int Index = -1;          // the search for a free instance starts here
  int AvailableCount = 0;  // an estimate: instances can also become free by being hidden, without being returned

  void InitList(engine::AssetRef prefab, bool preload);
  void AddObj();
  void PreLoadAdd();                   // adds an instance that stays active until Reset, and lets it load its assets
  Ref<ManagedPrefab> GetObj(float t);  // takes a free instance, and passes `t` to its SetActive
  void AvailableObject(int index);     // reports that ObjList[index] is free again
  void TakeBack(ManagedPrefab& instance);  // hides the instance, and moves it back below the pool
  void Reset();                            // takes back all instances
  void PreLoadEnd() { Reset(); }

 private:
  ManagedPrefab& CreateInstance();
  int AddObjAndGetIndex();
};
