#pragma once
#include "tables/item_tables.h"

// Copies of a card that were given, and the item that replaced those beyond the card's limit.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0, CardLevel = 0;
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // ignored if the item is unknown
  void ResetData() { *this = {}; }
};
