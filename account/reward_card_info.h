#pragma once
#include "tables/item_tables.h"

// Copies of a card that the player received. If the player has more copies than upgrades need, the CountOver…
// members describe another item that the player got as compensation.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0;
  int CardLevel = 0;  // the level of a new card, or the levels that are added to a card that the player already has
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
