#pragma once

// A card in the deck of someone who takes part in a battle.
struct UserDeckCardInfo {
  int DeckIndex = 0, CardID = 0, CardLevel = 0;

  void Reset() { *this = {}; }
};
