#pragma once
// These functions convert the data of an account, such as items and cards, into records for messages to clients.
#include "backend/game/account.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {
struct DailyRewardInfo;
struct EmoticonInfo;
struct ItemInfo;
struct ItemInfo_CountOver;
struct MasteryDeckInfo;
struct MazeClearInfo;
struct PostGetCardPackInfo;
struct PostInfo;
struct QuestInfo;
struct SeasonPassInfo;
struct SettingInfo;
struct st_card_info;
struct st_cardpack_info;
struct st_deck_info;
struct TicketInfo;
struct UserQuestPack;
struct UserSubMissionInfo;
}  // namespace NetworkVeltrane

namespace backend {

struct OpenedPack;
struct Surplus;

using NetworkVeltrane::Record;

Record<NetworkVeltrane::ItemInfo> ToRecord(const Item& item);
Record<NetworkVeltrane::st_card_info> ToRecord(const Card& card);
Record<NetworkVeltrane::PostGetCardPackInfo> ToRecord(const OpenedPack& pack);
Record<NetworkVeltrane::ItemInfo_CountOver> ToRecord(const Surplus& surplus);
Record<NetworkVeltrane::TicketInfo> ToRecord(const Ticket& ticket);
Record<NetworkVeltrane::MazeClearInfo> ToRecord(const MazeClear& clear);
Record<NetworkVeltrane::PostInfo> ToRecord(const Mail& mail);
Record<NetworkVeltrane::SeasonPassInfo> ToRecord(const PassTier& tier);
Record<NetworkVeltrane::EmoticonInfo> ToRecord(const Emoticon& emoticon);
Record<NetworkVeltrane::SettingInfo> ToRecord(const Setting& setting);
Record<NetworkVeltrane::UserSubMissionInfo> ToRecord(const SubMission& step);
Record<NetworkVeltrane::UserQuestPack> ToRecord(const Quests& quests);

template <class T>
auto ToRecords(const List<T>& items) {
  std::vector<decltype(ToRecord(items[0]))> records;
  for (const T& item : items) records.push_back(ToRecord(item));
  return records;
}

// These records also contain `slot`, which is the index in the account's list, for example in Account::decks.
Record<NetworkVeltrane::st_cardpack_info> ToRecord(size_t slot, const CardPack& pack);
Record<NetworkVeltrane::st_deck_info> ToRecord(size_t slot, const Deck& deck);
Record<NetworkVeltrane::MasteryDeckInfo> ToRecord(size_t slot, const MasteryDeck& deck);
Record<NetworkVeltrane::QuestInfo> ToRecord(size_t slot, const Quest& quest);
Record<NetworkVeltrane::DailyRewardInfo> ToRecord(size_t slot, const DailyReward& reward);

template <class T>
auto ToNumberedRecords(const List<T>& items) {
  std::vector<decltype(ToRecord(0, items[0]))> records;
  for (size_t slot = 0; slot < items.size(); ++slot) records.push_back(ToRecord(slot, items[slot]));
  return records;
}

}  // namespace backend
