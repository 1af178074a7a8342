#pragma once

// A card in the deck that a player uses in a battle.
struct UserDeckCardInfo {
  int DeckIndex = 0, CardID = 0, CardLevel = 0;

  void Reset() { *this = {}; }
};
