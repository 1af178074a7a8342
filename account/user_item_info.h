#pragma once
#include "tables/item_tables.h"

// An item and how many of it are given, or taken if fewer than 0. What went over the limit of a card, emoticon or
// avatar was turned into another item.
struct UserItemInfo {
  int ItemID = 0, ItemCount = 0;
  UserItemType ItemType{};
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  UserItemInfo() = default;
  UserItemInfo(int id, int count);
  void AddCountOverRewardInfo(int id, int count);  // one of no known item is ignored
  void ResetData() { *this = {}; }
};
