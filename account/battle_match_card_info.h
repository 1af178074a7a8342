#pragma once

// A card that must be loaded before a battle: one card in the deck of one of the players.
struct BattleMatchCardInfo {
  int CardID = 0, CardLevel = 0;
};
