#pragma once
// What answers give and take, and how the player sees it.
#include "account/card_pack_info.h"
#include "net/packet_handler.h"
#include "protocol/records_generated.h"
#include "ui/reward_action_data.h"

class ItemIcon;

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
struct RewardShow {
  Vector3 from = {};                 // where all of it comes from,
  List<Ref<ItemIcon>> icons = {};    // or where each kind does
  List<RewardActionData> more = {};  // what flies beside it
  Action<> then = nullptr;           // when the player has seen it
};
// First the packs, then the rest, which flies to the lobby's counters; all of it after what the player still looks at.
void ShowReward(const Reward& reward, const RewardShow& how);
inline void ShowReward(const Reward& reward, Vector3 from) { ShowReward(reward, RewardShow{from}); }
// Waits as they do. Its opening gives the contents to the player.
void OpenPack(int pack, List<UserItemInfo> contents, Action<> then = nullptr);
void RefreshDeckPage(const Reward& reward);  // where avatars and emoticons are chosen

}  // namespace NetworkVeltrane
