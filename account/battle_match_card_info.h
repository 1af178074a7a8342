#pragma once

// A card of a deck in the battle that is being entered.
struct BattleMatchCardInfo {
  int CardID = 0, CardLevel = 0;
};
