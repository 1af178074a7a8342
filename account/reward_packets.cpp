// What the replies with rewards have in common.
#include "account/reward_card_info.h"
#include "account/user_item_info.h"
#include "net/packet_handler.h"
#include "protocol/records_generated.h"

namespace NetworkVeltrane {

UserItemType PacketHandler::GetItemType(int ItemID) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(ItemID);
  return item ? item->ItemType : UserItemType::None;
}

static bool WentOver(const ItemInfo_CountOver& reward) {
  return reward.NCountOverID() > 0 && reward.NCountOverCount() > 0;
}

void PacketHandler::AddCountOverItemInfo(const ItemInfo_CountOver& reward, List<UserItemInfo>& ItemList) {
  UserItemInfo& item = ItemList.emplace_back(reward.NID(), reward.NCount());
  if (WentOver(reward)) item.AddCountOverRewardInfo(reward.NCountOverID(), reward.NCountOverCount());
}

void PacketHandler::AddCountOverCardInfo(const ItemInfo_CountOver& reward, List<RewardCardInfo>& CardList) {
  RewardCardInfo& cards = CardList.emplace_back(reward.NID(), reward.NCount(), reward.NLevel());
  if (WentOver(reward)) cards.SetCountOverRewardInfo(reward.NCountOverID(), reward.NCountOverCount());
}

}  // namespace NetworkVeltrane
