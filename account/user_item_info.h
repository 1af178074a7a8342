#pragma once
#include "tables/item_tables.h"

// An item and its count, which is negative if the item is taken away. If the player got more of a card, emoticon or
// avatar than the player can use, the CountOver… members describe another item that the player got as compensation.
struct UserItemInfo {
  int ItemID = 0, ItemCount = 0;
  UserItemType ItemType{};
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  UserItemInfo() = default;
  UserItemInfo(int id, int count);
  void AddCountOverRewardInfo(int id, int count);  // ignores unknown ids, and counts below 1
  void ResetData() { *this = {}; }
};
