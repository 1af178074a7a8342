#include "account/reward_card_info.h"

void RewardCardInfo::SetCountOverRewardInfo(int id, int count) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(id);
  if (!item) return;
  CountOverRewardItemID = id;
  CountOverRewardItemCount = count;
  CountOverRewardItemType = item->ItemType;
}
