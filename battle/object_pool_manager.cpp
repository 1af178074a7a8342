#include "battle/object_pool_manager.h"

#include "battle/battle_character.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

COMPONENT(ObjectPoolManager, Component) {}

using engine::AssetKind, engine::AssetRef;

static AssetRef LoadTemplate(const std::string& path) {
  return ResourceManager::Instance().LoadAsset(path, AssetKind::Template);
}
// Leaves out the last three digits, because they don't tell characters apart.
static int CharacterKey(int card_id) { return card_id / 1000; }

template <class Key>
ObjListPool* ObjectPoolManager::FindPool(Pools<Key>& pools, const Key& key) {
  const auto found = pools.find(key);
  return found == pools.end() ? nullptr : found->second.get();
}

ObjListPool& ObjectPoolManager::CreatePool(AssetRef prefab, bool preload) {
  auto& pool = engine::Scenes::Active().AddChild(prefab->name()).Add<ObjListPool>();
  pool.InitList(std::move(prefab), preload);
  return pool;
}

template <class Key>
void ObjectPoolManager::AddPoolOrInstance(
    Pools<Key>& pools, const Key& key, const std::string& path, const std::string& name, bool preload) {
  if (ObjListPool* pool = FindPool(pools, key)) {
    if (!preload) pool->AddObj();
  } else if (const AssetRef prefab = LoadTemplate(path)) {
    ObjListPool& new_pool = CreatePool(prefab, preload);
    if (!name.empty()) new_pool.object().name = name;
    pools[key] = &new_pool;
  }
}

void ObjectPoolManager::AddCharacterPool(int card_id, bool preload) {
  const auto row = TBL::CHARACTERCOMMONDATA_TABLE::FindById(card_id);
  const int key = CharacterKey(card_id);
  if (row || FindPool(DicCharacterPool, key))
    AddPoolOrInstance(DicCharacterPool, key, row ? row->PrefabPath : "", std::to_string(key), preload);
}

void ObjectPoolManager::AddMonsterPool(const std::string& path, bool preload) {
  AddPoolOrInstance(DicMonsterPool, path, path, "", preload);
}

void ObjectPoolManager::AddTrapPool(int trap_id, bool preload) {
  if (const auto row = TBL::TRAPCOMMONDATA_TABLE::FindById(trap_id))
    AddPoolOrInstance(DicTrapPool, trap_id, row->TrapPrefab, "", preload);
}

void ObjectPoolManager::AddEffectPool(AssetRef prefab, bool preload) {
  if (!prefab) return;
  const std::string name = prefab->name();
  if (ObjListPool* pool = FindPool(DicEffectPool, name)) {
    if (!preload) pool->AddObj();
  } else {
    DicEffectPool[name] = &CreatePool(std::move(prefab), preload);
  }
}

bool ObjectPoolManager::AddEffectPool(const std::string& name, bool may_create_pool) {
  if (ObjListPool* pool = FindPool(DicEffectPool, name)) {
    pool->AddObj();
    return true;
  }
  if (!may_create_pool) return false;
  const AssetRef prefab = PrefabConstData::GetPrefab(name);
  if (!prefab) return false;
  AddEffectPool(prefab, false);
  return true;
}

bool ObjectPoolManager::AddBuffEffectPool(const Shared<const TBL::BUFFDATA>& row) {
  if (!row || row->ApplyEffectID == 0) return false;
  if (ObjListPool* pool = FindPool(DicBuffEffectPool, row->ApplyEffectID)) {
    pool->AddObj();
    return false;
  }
  const auto effect = TBL::BUFF_EFFECT_PREFAB_TABLE::FindById(row->ApplyEffectID);
  if (effect) AddPoolOrInstance(DicBuffEffectPool, row->ApplyEffectID, effect->BuffPrefabPath, "", false);
  return FindPool(DicBuffEffectPool, row->ApplyEffectID);
}

Ref<ManagedPrefab> ObjectPoolManager::GetEffectObj(const std::string& name, bool may_create_pool) {
  if (!FindPool(DicEffectPool, name) && !AddEffectPool(name, may_create_pool)) return nullptr;
  return FindPool(DicEffectPool, name)->GetObj(0);
}

Ref<ManagedPrefab> ObjectPoolManager::ShowEffect(const std::string& name, const Vector3& position) {
  const Ref<ManagedPrefab> effect = GetEffectObj(name);
  if (effect) SetWorldPosition(effect->object(), position);
  return effect;
}

Ref<ManagedPrefab> ObjectPoolManager::GetBuffEffectObj(const Shared<const TBL::BUFFDATA>& row) {
  if (!row || row->ApplyEffectID == 0) return nullptr;
  if (!FindPool(DicBuffEffectPool, row->ApplyEffectID) && !AddBuffEffectPool(row)) return nullptr;
  const Ref<ManagedPrefab> effect = FindPool(DicBuffEffectPool, row->ApplyEffectID)->GetObj(0);
  effect->StopRoutines();  // stops the routine that would return the effect to the pool before the buff ends
  return effect;
}

Ref<BattleCharacter> ObjectPoolManager::GetCharacterObj(int card_id) {
  const int key = CharacterKey(card_id);
  if (!FindPool(DicCharacterPool, key)) AddCharacterPool(card_id, false);
  ObjListPool* pool = FindPool(DicCharacterPool, key);
  const Ref<BattleCharacter> character = pool ? pool->GetObj(0)->object().Get<BattleCharacter>() : nullptr;
  if (character) character->CharacterGradeID = card_id;
  return character;
}

Ref<BattleCharacter> ObjectPoolManager::GetMonsterObj(const std::string& path) {
  if (!FindPool(DicMonsterPool, path)) AddMonsterPool(path, false);
  ObjListPool* pool = FindPool(DicMonsterPool, path);
  const Ref<BattleCharacter> monster = pool ? pool->GetObj(0)->object().Get<BattleCharacter>() : nullptr;
  if (monster) monster->CharacterGradeID = 1;
  return monster;
}

Ref<ManagedPrefab> ObjectPoolManager::GetTrap(int trap_id, float /*not used*/) {
  if (!FindPool(DicTrapPool, trap_id)) AddTrapPool(trap_id, false);
  ObjListPool* pool = FindPool(DicTrapPool, trap_id);
  return pool ? pool->GetObj(0) : nullptr;
}

void ObjectPoolManager::ObjectAllReturn() {
  const auto reset = [](auto& pools) {
    for (auto& [_, pool] : pools)
      if (pool) pool->Reset();
  };
  reset(DicCharacterPool);
  reset(DicBuffEffectPool);
  reset(DicEffectPool);
  reset(DicMonsterPool);
  reset(DicTrapPool);
}

void ObjectPoolManager::ClearManager() {
  DicCharacterPool.clear();
  DicMonsterPool.clear();
  DicEffectPool.clear();
  DicBuffEffectPool.clear();
  DicTrapPool.clear();
}
