#pragma once
#include "battle/managed_prefab.h"

// An effect of a skill or buff.
class EffectUnit : public ManagedPrefab {};
