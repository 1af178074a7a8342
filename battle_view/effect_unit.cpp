#include "battle_view/effect_unit.h"

COMPONENT(EffectUnit, ManagedPrefab) {}
