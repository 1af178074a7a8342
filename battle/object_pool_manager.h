#pragma once
#include <unordered_map>

#include "battle/obj_list_pool.h"
#include "core/singleton_mono.h"

namespace TBL {
struct BUFFDATA;
}

// The pools of the objects that battles need often and for a short time. A pool is destroyed with the scene in which it
// was created.
class ObjectPoolManager : public CSingletonMono<ObjectPoolManager> {
 public:
  template <class Key>
  using Pools = std::unordered_map<Key, Ref<ObjListPool>>;

  Pools<int> DicCharacterPool;        // by the card's id without its last three digits
  Pools<std::string> DicMonsterPool;  // by resource path
  Pools<std::string> DicEffectPool;   // by the template's name
  Pools<int> DicBuffEffectPool;       // by BUFFDATA.ApplyEffectID
  Pools<int> DicTrapPool;             // by the trap's card id

  ObjListPool& CreatePool(engine::AssetRef prefab, bool preload);

  // Each of these functions creates a pool with one object. If the pool already exists, the function adds one object to
  // it, unless `preload` is true. Pass true for `preload` while a battle is being loaded.
  void AddCharacterPool(int card_id, bool preload);
  void AddMonsterPool(const std::string& path, bool preload);
  void AddTrapPool(int trap_id, bool preload);
  void AddEffectPool(engine::AssetRef prefab, bool preload);
  bool AddEffectPool(const std::string& name, bool may_create_pool);  // returns whether there is a pool now
  bool AddBuffEffectPool(const Shared<const TBL::BUFFDATA>& row);     // returns whether it has created a pool

  // These two functions take an effect from its pool. If there is no pool, they return an empty reference, but
  // GetEffectObj creates the pool if `may_create_pool` is true.
  Ref<ManagedPrefab> GetEffectObj(const std::string& name, bool may_create_pool = false);
  Ref<ManagedPrefab> ShowEffect(const std::string& name, const Vector3& position);  // in world coordinates
  // These functions take an object from its pool, and create the pool if necessary. They return an empty reference if
  // the object has no template.
  Ref<ManagedPrefab> GetBuffEffectObj(const Shared<const TBL::BUFFDATA>& row);
  Ref<BattleCharacter> GetCharacterObj(int card_id);
  Ref<BattleCharacter> GetMonsterObj(const std::string& path);
  Ref<ManagedPrefab> GetTrap(int trap_id, float /*not used*/ = 0);

  void ObjectAllReturn();  // all pools take back their objects
  void PreLoadEnd() { ObjectAllReturn(); }
  void ClearManager();  // forgets all pools; they are destroyed with their scene

 private:
  template <class Key>
  ObjListPool* FindPool(Pools<Key>& pools, const Key& key);
  template <class Key>
  void AddPoolOrInstance(
      Pools<Key>& pools, const Key& key, const std::string& path, const std::string& name, bool preload);
};
