#pragma once

// A card in the deck of one of the players of a battle.
struct UserDeckCardInfo {
  int DeckIndex = 0, CardID = 0, CardLevel = 0;

  void Reset() { *this = {}; }
};
