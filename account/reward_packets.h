#pragma once
// Rewards and costs in the server's answers.
#include "account/card_pack_info.h"
#include "net/packet_handler.h"
#include "protocol/records_generated.h"

namespace NetworkVeltrane {

template <class T>
using Records = Maybe<flatbuffers::Vector<flatbuffers::Offset<T>>>;

List<UserItemInfo> ItemsOf(const Records<ItemInfo>& items);

// The contents of a card pack, in the order in which they are shown.
template <class Pack>
List<UserItemInfo> ContentsOf(const Pack& pack) {
  List<UserItemInfo> contents = ItemsOf(pack.StChangedItemInfoList());
  for (const st_card_info* card : pack.StChangedCardInfoList()) contents.emplace_back(card->Index(), card->Count());
  for (const ItemInfo_CountOver* item : pack.StCountOverInfoList())
    PacketHandler::AddCountOverItemInfo(*item, contents);
  return contents;
}

struct Reward {
  List<UserItemInfo> costs;          // with negative counts
  List<UserItemInfo> gains;          // received items, except cards
  List<UserItemInfo> items_to_show;  // the gains and the received cards, but not the season pass
  List<CardPackBundleInfo> packs;
};
// Adds a reward to the account, except the contents of its card packs. Pass the result to ShowReward, which opens the
// packs and adds their contents.
//   items              a negative count is a cost, which is subtracted
//   possibly_replaced  cards, emoticons and avatars; if the player already had enough of them, the entry also contains
//                      what the player got instead
Reward AddRewardToAccount(const Records<ItemInfo>& items, const Records<st_card_info>& cards,
    const Records<ItemInfo_CountOver>& possibly_replaced, const Records<PostGetCardPackInfo>& packs);
// Adds all rewards in an answer of the server. The messages have different names for the same list, so this function
// tries all names.
template <class Answer>
Reward AddRewardToAccount(const Answer& answer) {
  Records<ItemInfo> items;
  Records<st_card_info> cards;
  Records<ItemInfo_CountOver> possibly_replaced;
  Records<PostGetCardPackInfo> packs;
  if constexpr (requires { answer.StChangedItemInfoList(); }) items = answer.StChangedItemInfoList();
  if constexpr (requires { answer.StChangeItemInfoList(); }) items = answer.StChangeItemInfoList();
  if constexpr (requires { answer.ChangedItemInfoList(); }) items = answer.ChangedItemInfoList();
  if constexpr (requires { answer.StChangedCardInfoList(); }) cards = answer.StChangedCardInfoList();
  if constexpr (requires { answer.ChangedCardInfoList(); }) cards = answer.ChangedCardInfoList();
  if constexpr (requires { answer.StCountOverInfoList(); }) possibly_replaced = answer.StCountOverInfoList();
  if constexpr (requires { answer.StPostGetCardPackInfoList(); }) packs = answer.StPostGetCardPackInfoList();
  return AddRewardToAccount(items, cards, possibly_replaced, packs);
}
}  // namespace NetworkVeltrane
