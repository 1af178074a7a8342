#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"

class BattleCharacter;
class Slot;

// A unit of a tutorial battle. No server takes part in these battles, so the tutorial creates the units itself.
struct TutorialUnit {
  int unit_id = 0;
  int cell = 0;
  CardInfo card;
  Ref<Slot> support_slot;  // the slot with the unit's support cards; null if it has none
  bool is_enemy = false;
  float attack_factor = 1, health_factor = 1;
};

Ref<BattleCharacter> PlaceUnit(const TutorialUnit& unit);  // null if the unit can't be created
