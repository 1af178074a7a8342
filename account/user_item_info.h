#pragma once
#include "tables/item_tables.h"

// An item and its count. A negative count means that the player loses the item.
struct UserItemInfo {
  int ItemID = 0, ItemCount = 0;
  UserItemType ItemType{};
  // The compensation that the player got if the item was of no use, such as an avatar that the player already had.
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  UserItemInfo() = default;
  UserItemInfo(int id, int count);
  void AddCountOverRewardInfo(int id, int count);  // does nothing if the id is unknown or the count is below 1
  void ResetData() { *this = {}; }
};
