#include "account/reward_packets.h"

#include "account/reward_card_info.h"
#include "account/user_info_manager.h"

namespace NetworkVeltrane {

UserItemType PacketHandler::GetItemType(int item_id) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  return item ? item->ItemType : UserItemType::None;
}

// Returns whether the player already had enough of the reward, and got something else in its place.
static bool HasReplacement(const ItemInfo_CountOver& reward) {
  return reward.NCountOverID() > 0 && reward.NCountOverCount() > 0;
}

void PacketHandler::AddCountOverItemInfo(const ItemInfo_CountOver& reward, List<UserItemInfo>& item_list) {
  UserItemInfo& item = item_list.emplace_back(reward.NID(), reward.NCount());
  if (HasReplacement(reward)) item.AddCountOverRewardInfo(reward.NCountOverID(), reward.NCountOverCount());
}

void PacketHandler::AddCountOverCardInfo(const ItemInfo_CountOver& reward, List<RewardCardInfo>& card_list) {
  RewardCardInfo& cards = card_list.emplace_back(reward.NID(), reward.NCount(), reward.NLevel());
  if (HasReplacement(reward)) cards.SetCountOverRewardInfo(reward.NCountOverID(), reward.NCountOverCount());
}

List<UserItemInfo> ItemsOf(const Records<ItemInfo>& items) {
  List<UserItemInfo> list;
  for (const ItemInfo* item : items) list.emplace_back(item->ItemID(), item->ItemCount());
  return list;
}

Reward AddRewardToAccount(const Records<ItemInfo>& items, const Records<st_card_info>& cards,
    const Records<ItemInfo_CountOver>& possibly_replaced, const Records<PostGetCardPackInfo>& packs) {
  Reward reward;
  for (const UserItemInfo& item : ItemsOf(items)) {
    if (item.ItemCount < 0) reward.costs.push_back(item);
    if (item.ItemCount > 0) reward.gains.push_back(item);
  }
  List<RewardCardInfo> received_cards;
  for (const st_card_info* card : cards)
    if (User().GetCardDataInfo(card->Index())) received_cards.emplace_back(card->Index(), card->Count(), card->Level());
  for (const ItemInfo_CountOver* record : possibly_replaced) {
    const UserItemType type = PacketHandler::GetItemType(record->NID());
    if (type == UserItemType::Card) PacketHandler::AddCountOverCardInfo(*record, received_cards);
    if (type == UserItemType::Emoticon || type == UserItemType::Avatar)
      PacketHandler::AddCountOverItemInfo(*record, reward.gains);
  }
  for (const PostGetCardPackInfo* pack : packs) reward.packs.emplace_back(pack->NCardPackOpenID(), ContentsOf(*pack));
  User().AddReward(reward.costs);
  reward.items_to_show = User().AddReward(reward.gains, received_cards);
  User().AmountsChanged();
  return reward;
}

}  // namespace NetworkVeltrane
