#pragma once
#include "engine/engine.h"

class BattleCharacter;
class ObjListPool;

enum class OBJ_TYPE { None, CHARACTER, MONSTER, EFFECT };

// Base of objects that battles take from pools and give back.
class ManagedPrefab : public Component {
 public:
  int TableID = 0;
  OBJ_TYPE Type = OBJ_TYPE::None;
  Ref<ObjListPool> ListPool;  // none for one that no pool made
  int ManagedIndex = -1;      // its place in the pool

  virtual void PreLoad() {}               // once, when it is made ahead of a battle: warms up what it will need
  virtual void SetActive(float /*t*/) {}  // each time it is handed out
  virtual void SetActiveChecker(Ref<BattleCharacter> /*bc*/, bool /*liveCheck*/) {}
  virtual float GetEffectTime() { return 0; }

  virtual void ReturnObj();
};

// For templates that bring no such component.
class DefultManagedPrefab : public ManagedPrefab {};
