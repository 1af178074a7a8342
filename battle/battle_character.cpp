#include "battle/battle_character.h"

COMPONENT(BattleCharacter, ManagedPrefab) {}
