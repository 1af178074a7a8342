#pragma once
#include <unordered_map>

#include "battle/obj_list_pool.h"
#include "core/singleton_mono.h"

namespace TBL {
struct BUFFDATA;
}

// The pools of the objects that battles need often and for a short time. A pool is destroyed with the scene in which it
// was made.
class ObjectPoolManager : public CSingletonMono<ObjectPoolManager> {
 public:
  template <class Key>
  using Pools = std::unordered_map<Key, Ref<ObjListPool>>;

  Pools<int> DicCharacterPool;        // by card id / 1000: all ratings and levels of a card share a pool
  Pools<std::string> DicMonsterPool;  // by resource path
  Pools<std::string> DicEffectPool;   // by the template's name
  Pools<int> DicBuffEffectPool;       // by BUFFDATA.ApplyEffectID
  Pools<int> DicTrapPool;             // by the trap's card id

  ObjListPool& CreatePool(engine::AssetRef prefab, bool preload);

  // Each makes the pool if there is none, or else adds an instance to the pool. `preload`: called before a battle. Then
  // an existing pool stays as it is.
  void AddCharacterPool(int cardID, bool preload);
  void AddMonsterPool(const std::string& path, bool preload);
  void AddTrapPool(int trapID, bool preload);
  void AddEffectPool(engine::AssetRef prefab, bool preload);
  bool AddEffectPool(const std::string& name, bool force);  // makes a missing pool only if `force`
  bool AddBuffEffectPool(const Shared<const TBL::BUFFDATA>& row);

  // Each takes an object from its pool. Empty if there is no pool and none can be made.
  Ref<ManagedPrefab> GetEffectObj(const std::string& name, bool force = false);
  Ref<ManagedPrefab> ShowEffect(const std::string& name, const Vector3& position);  // in world coordinates
  Ref<ManagedPrefab> GetBuffEffectObj(const Shared<const TBL::BUFFDATA>& row);
  Ref<BattleCharacter> GetCharacterObj(int cardID);
  Ref<BattleCharacter> GetMonsterObj(const std::string& path);
  Ref<ManagedPrefab> GetTrap(int trapID, float = 0);

  void ObjectAllReturn();
  void PreLoadEnd() { ObjectAllReturn(); }
  void ClearManager();

 private:
  template <class Key>
  ObjListPool* Find(Pools<Key>& pools, const Key& key);
  template <class Key>
  void Add(Pools<Key>& pools, const Key& key, const std::string& path, const std::string& name, bool preload);
};
