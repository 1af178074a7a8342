#pragma once
// What answers give and take.
#include "account/card_pack_info.h"
#include "net/packet_handler.h"
#include "protocol/records_generated.h"

namespace NetworkVeltrane {

template <class T>
using Records = Maybe<flatbuffers::Vector<flatbuffers::Offset<T>>>;

List<UserItemInfo> ItemsOf(const Records<ItemInfo>& items);

// Of a card pack, in the order in which it is shown.
template <class Record>
List<UserItemInfo> ContentsOf(const Record& pack) {
  List<UserItemInfo> all = ItemsOf(pack.StChangedItemInfoList());
  for (const st_card_info* card : pack.StChangedCardInfoList()) all.emplace_back(card->Index(), card->Count());
  for (const ItemInfo_CountOver* over : pack.StCountOverInfoList()) PacketHandler::AddCountOverItemInfo(*over, all);
  return all;
}

struct Reward {
  List<UserItemInfo> costs, gains;
  List<UserItemInfo> shown;  // gains and cards
  List<CardPackBundleInfo> packs;
};
// Changes the account, but for what is in the packs: their opening gives it.
Reward TakeReward(const Records<ItemInfo>& items, const Records<st_card_info>& cards,
    const Records<ItemInfo_CountOver>& over, const Records<PostGetCardPackInfo>& packs);
}  // namespace NetworkVeltrane
