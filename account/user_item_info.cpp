#include "account/user_item_info.h"
#include "engine/clamped_int.h"

using TBL::ITEMDATA_TABLE;

UserItemInfo::UserItemInfo(int id, int count) {
  if (id <= 0) return;
  ItemID = id;
  ItemCount = count;
  if (const auto item = ITEMDATA_TABLE::FindById(id)) ItemType = item->ItemType;
}

void UserItemInfo::AddCountOverRewardInfo(int id, int count) {
  const auto item = ITEMDATA_TABLE::FindById(id);
  if (!item || id <= 0 || count <= 0) return;
  CountOverRewardItemID = id;
  CountOverRewardItemCount = ClampedSum(CountOverRewardItemCount, count);
  CountOverRewardItemType = item->ItemType;
}
