#pragma once
#include "tables/item_tables.h"

// A reward that consists of copies of one card.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0;
  int CardLevel = 0;  // for a new card: its level; for a card that the player already has: levels to add
  // What the player got for surplus copies, which no upgrade of the card needs any more. The type is None if there were
  // no surplus copies.
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
