#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"

class BattleCharacter;
class Slot;

// A unit that the tutorial places itself, since no server takes part.
struct TutorialUnit {
  int CharacterID = 0;
  int cell = 0;
  CardInfo card;
  Ref<Slot> slot;  // gives the unit its support cards; may be empty
  bool enemy = false;
  float attack = 1, health = 1;  // factors on the usual values
};

Ref<BattleCharacter> PlaceUnit(const TutorialUnit& unit);  // null if the unit can't be created
