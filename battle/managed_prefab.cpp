#include "battle/managed_prefab.h"

#include "battle/obj_list_pool.h"

COMPONENT(ManagedPrefab, Component) { FIELDS(TableID, Type) }
COMPONENT(DefultManagedPrefab, ManagedPrefab) {}

void ManagedPrefab::ReturnObj() {
  if (!ListPool) return;
  ListPool->HideInstance(*this);
  ListPool->AvailableObject(ManagedIndex);
}
