#pragma once
#include "tables/item_tables.h"

// Copies of a card that the player received. If the player then had more copies than allowed, another item
// (CountOver…) replaced the surplus.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0, CardLevel = 0;
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // does nothing if the item is unknown
  void ResetData() { *this = {}; }
};
