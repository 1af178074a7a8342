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
  List<UserItemInfo> items_to_show;  // the items to show to the player: the cards, and all gains except the season pass
  List<CardPackBundleInfo> packs;
};
// Adds a reward to the account. `items` with a negative count are costs, which are subtracted. `surplus` lists cards,
// emoticons and avatars of which the player already had enough, and what the player got for them. Pass the result to
// ShowReward, which opens the card packs and adds their contents to the account.
Reward AddRewardToAccount(const Records<ItemInfo>& items, const Records<st_card_info>& cards,
    const Records<ItemInfo_CountOver>& surplus, const Records<PostGetCardPackInfo>& packs);
// Adds all rewards in an answer of the server. The messages have different names for the same list, so this function
// tries all names.
template <class Answer>
Reward AddRewardToAccount(const Answer& answer) {
  Records<ItemInfo> items;
  Records<st_card_info> cards;
  Records<ItemInfo_CountOver> surplus;
  Records<PostGetCardPackInfo> packs;
  if constexpr (requires { answer.StChangedItemInfoList(); }) items = answer.StChangedItemInfoList();
  if constexpr (requires { answer.StChangeItemInfoList(); }) items = answer.StChangeItemInfoList();
  if constexpr (requires { answer.ChangedItemInfoList(); }) items = answer.ChangedItemInfoList();
  if constexpr (requires { answer.StChangedCardInfoList(); }) cards = answer.StChangedCardInfoList();
  if constexpr (requires { answer.ChangedCardInfoList(); }) cards = answer.ChangedCardInfoList();
  if constexpr (requires { answer.StCountOverInfoList(); }) surplus = answer.StCountOverInfoList();
  if constexpr (requires { answer.StPostGetCardPackInfoList(); }) packs = answer.StPostGetCardPackInfoList();
  return AddRewardToAccount(items, cards, surplus, packs);
}
}  // namespace NetworkVeltrane
