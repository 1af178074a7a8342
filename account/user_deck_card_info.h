#pragma once

// An entry of BattleGameUserInfo::CardDeckList, the deck of one player of a battle.
struct UserDeckCardInfo {
  int DeckIndex = 0, CardID = 0, CardLevel = 0;

  void Reset() { *this = {}; }
};
