#pragma once
#include "battle/card_info.h"
#include "engine/engine.h"

class BattleCharacter;
class Slot;

// A unit that the tutorial places, since there is no server that would.
struct TutorialUnit {
  int CharacterID = 0;
  int cell = 0;
  CardInfo card;
  Ref<Slot> slot;  // whose supports it gets, if any
  bool enemy = false;
  float attack = 1, health = 1;  // parts of what it would have
};

Ref<BattleCharacter> Place(const TutorialUnit& unit);  // none when it can't be made
