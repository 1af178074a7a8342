#pragma once
#include "engine/engine.h"

class BattleCharacter;
class ObjListPool;

enum class OBJ_TYPE { None, CHARACTER, MONSTER, EFFECT };

// The base class of objects that battles take from pools and give back.
class ManagedPrefab : public Component {
 public:
  int TableID = 0;
  OBJ_TYPE Type = OBJ_TYPE::None;
  Ref<ObjListPool> ListPool;  // empty if the object does not come from a pool
  int ManagedIndex = -1;      // index in ListPool->ObjList

  virtual void PreLoad() {}  // loads the object's assets; called while a battle is being loaded
  // Called each time the object is taken from its pool. Visual effects skip their first `skipped_seconds`.
  virtual void SetActive(float /*skipped_seconds*/) {}
  // Sets the unit to which a visual effect belongs. If `stops_with_unit` is true, the effect ends when the unit dies,
  // wins or is stunned.
  virtual void SetActiveChecker(Ref<BattleCharacter> /*unit*/, bool /*stops_with_unit*/) {}
  virtual float GetEffectTime() { return 0; }  // seconds for which a visual effect has been shown

  virtual void ReturnObj();
};

// Added to objects whose template has no ManagedPrefab.
class DefultManagedPrefab : public ManagedPrefab {};
