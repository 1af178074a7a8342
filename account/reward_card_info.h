#pragma once
#include "tables/item_tables.h"

// Cards that were given, and the item that those beyond the card's limit were turned into.
struct RewardCardInfo {
  int CardID = 0, CardCount = 0, CardLevel = 0;
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  UserItemType CountOverRewardItemType{};

  void SetCountOverRewardInfo(int id, int count);  // one of no known item is ignored
  void ResetData() { *this = {}; }
};
