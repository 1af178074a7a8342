#pragma once

// A card in the deck that a player uses in a battle.
struct UserDeckCardInfo {
  int DeckIndex = 0;  // the card's position in the deck
  int CardID = 0, CardLevel = 0;

  void Reset() { *this = {}; }
};
