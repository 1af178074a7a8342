#pragma once

// A card from the deck of any player of the battle that is being entered.
struct BattleMatchCardInfo {
  int CardID = 0, CardLevel = 0;
};
