#pragma once
#include "tables/item_tables.h"

// Copies of a card that the player received.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0;
  int CardLevel = 0;  // for a new card: its level; for a card that the player already has: levels to add
  // The item that the player got instead of copies that no upgrade needs. Its type is None if all copies were needed.
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
