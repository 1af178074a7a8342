#include "backend/game/rewards.h"

#include <algorithm>

#include "backend/game/game_server.h"
#include "backend/game/records.h"
#include "engine/random.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"

namespace backend {
namespace {

void AddTo(List<Card>& cards, const Card& change) {
  const auto found = std::ranges::find(cards, change.id, &Card::id);
  if (found == cards.end())
    cards.push_back(change);
  else
    found->count += change.count;
}

Card GiveCard(Account& account, int id, int count) {
  if (Card* card = account.FindCard(id)) return card->count += count, Card{id, 0, count};
  return account.cards.emplace_back(id, TBL::CARDDATA_TABLE::FindById(id)->StartCardLv, count);
}

int RandomCard(int rating) {
  List<int> cards;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardRating == rating && card->CardType != E_CARDTYPE::Monster)
      cards.push_back(card->CardID);
  return cards[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(cards.size())))];
}

int RandomRating(const TBL::CARDPACKDATA& pack) {
  int chance = engine::Random::Range(0, 10000), rating = 1;
  for (const int ratio : {pack.CardCRatio, pack.CardRRatio, pack.CardSRRatio}) {
    if ((chance -= ratio) < 0) break;
    ++rating;
  }
  return rating;
}

}  // namespace

OpenedPack OpenPack(Account& account, int pack, int player_class) {
  const auto row = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack, player_class));
  OpenedPack opened{pack, {}, {}};
  const auto give = [&](UserItemType type, int count) {
    if (count > 0) account.Add(Id(type), count), opened.items.push_back({Id(type), count});
  };
  give(UserItemType::Gold, row->GoldAmount);
  if (engine::Random::Range(0.f, 1.f) < row->GemRatio) give(UserItemType::Cash, row->GemAmount);

  int left = row->MaxCardAmount, rating = 0;
  const auto draw = [&](int of_rating) { AddTo(opened.cards, GiveCard(account, RandomCard(of_rating), 1)), --left; };
  for (const int sure : {row->GuaranteeCardC, row->GuaranteeCardR, row->GuaranteeCardSR, row->GuaranteeCardSSR}) {
    ++rating;
    for (int i = 0; i < sure; ++i) draw(rating);
  }
  while (left > 0) draw(RandomRating(*row));
  return opened;
}

void Reward::Unpack() {
  for (const OpenedPack& pack : packs) {
    items.insert(items.end(), pack.items.begin(), pack.items.end());
    for (const Card& card : pack.cards) AddTo(cards, card);
  }
  packs.clear();
}

void Give(Account& account, const Item& item, std::int64_t now, Reward& reward) {
  const auto add_item = [&] { reward.items.push_back(item); };
  switch (const auto type = TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType) {
    case UserItemType::Card: AddTo(reward.cards, GiveCard(account, item.id, item.count)); break;
    case UserItemType::CardPack:
      for (int i = 0; i < item.count; ++i) reward.packs.push_back(OpenPack(account, item.id, account.player_class));
      break;
    case UserItemType::Emoticon:
      if (std::ranges::count(account.emoticons, item.id, &Emoticon::id)) break;
      account.emoticons.push_back({item.id, 0, now});
      add_item();
      break;
    case UserItemType::Avatar:
      if (std::ranges::count(account.avatars, item.id)) break;
      account.avatars.push_back(item.id);
      add_item();
      break;
    case UserItemType::MasteryPoint:
      for (MasteryDeck& deck : account.masteries) deck.points += item.count;
      account.Add(item.id, item.count);
      add_item();
      break;
    default:
      if (const auto ticket = std::ranges::find(account.tickets, Id(type), &Ticket::id);
          ticket != account.tickets.end())
        ticket->count += item.count;
      else
        account.Add(item.id, item.count);
      add_item();
  }
}

Reward Give(Account& account, const List<Item>& items, std::int64_t now) {
  Reward reward;
  for (const Item& item : items) Give(account, item, now, reward);
  return reward;
}

void TellTickets(Session& session, const Account& account, const Reward& reward) {
  const auto is_ticket = [&](const Item& item) {
    return std::ranges::count(account.tickets, item.id, &Ticket::id) > 0;
  };
  if (std::ranges::any_of(reward.items, is_ticket))
    session.Send<NetworkVeltrane::S2C_User_Ticket_Update>(ToRecords(account.tickets));
}

CardPack* KeepPack(Account& account, int pack) {
  const auto slot = std::ranges::find(account.packs, 0, &CardPack::id);
  if (slot == account.packs.end()) return nullptr;
  slot->id = pack, slot->player_class = account.player_class;
  return &*slot;
}

void Present(Session& session, Account& account, const Item& item, std::int64_t now) {
  using NetworkVeltrane::S2C_User_Data_Changed;
  const bool is_pack = TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType == UserItemType::CardPack;
  const CardPack* const slot = is_pack ? KeepPack(account, item.id) : nullptr;
  if (!slot) {
    Reward reward = Give(account, {item}, now);
    reward.Unpack();
    session.Send<S2C_User_Data_Changed>(0, ToRecords(reward.items), ToRecords(reward.cards), nullptr);
    return TellTickets(session, account, reward);
  }
  const auto changed = ToRecord(static_cast<size_t>(slot - account.packs.data()), *slot);
  session.Send<S2C_User_Data_Changed>(0, nullptr, nullptr, std::vector{changed});
}

std::optional<List<Item>> Pay(Account& account, const Item& price) {
  if (price.id == 0 || price.count <= 0) return List<Item>{};
  const int bought = price.id == Id(UserItemType::Cash) ? Id(UserItemType::ChargedCash) : 0;
  const int held = account.Count(price.id), more = bought ? account.Count(bought) : 0;
  if (held + more < price.count) return std::nullopt;
  const int first = std::min(held, price.count);
  List<Item> changes;
  if (first > 0) changes.push_back({price.id, -first});
  if (first < price.count) changes.push_back({bought, first - price.count});
  for (const Item& change : changes) account.Add(change.id, change.count);
  return changes;
}

}  // namespace backend
