#pragma once
#include "engine/engine.h"

class BattleCharacter;
class ObjListPool;

enum class OBJ_TYPE { None, CHARACTER, MONSTER, EFFECT };

// Base of the objects that battles take from pools and give back.
class ManagedPrefab : public Component {
 public:
  int TableID = 0;
  OBJ_TYPE Type = OBJ_TYPE::None;
  Ref<ObjListPool> ListPool;  // empty if no pool made the object
  int ManagedIndex = -1;      // index in ListPool->ObjList

  virtual void PreLoad() {}               // called if the object is made before a battle: loads its assets
  virtual void SetActive(float /*t*/) {}  // called each time the pool hands out the object
  virtual void SetActiveChecker(Ref<BattleCharacter> /*bc*/, bool /*liveCheck*/) {}
  virtual float GetEffectTime() { return 0; }

  virtual void ReturnObj();
};

// Added to objects whose template has no ManagedPrefab.
class DefultManagedPrefab : public ManagedPrefab {};
