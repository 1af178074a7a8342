#pragma once
#include "tables/item_tables.h"

// Copies of a card that the player received.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0;
  int CardLevel = 0;  // for a new card: its level; for a card that the player already has: levels to add
  // If the player now has more copies than all upgrades of the card need: what the player got for the surplus copies.
  // Otherwise, the type is None.
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
