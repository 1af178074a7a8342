#pragma once
#include "tables/item_tables.h"

// An item and its count, which is negative if the item is taken away. If the player already had the highest allowed
// number of a card, emoticon or avatar, another item (CountOver…) replaced the surplus.
struct UserItemInfo {
  int ItemID = 0, ItemCount = 0;
  UserItemType ItemType{};
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  UserItemInfo() = default;
  UserItemInfo(int id, int count);
  void AddCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
