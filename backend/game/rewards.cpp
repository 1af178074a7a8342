#include "backend/game/rewards.h"

#include <algorithm>
#include <numeric>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/records.h"
#include "backend/game/shop.h"
#include "engine/clamped_int.h"
#include "engine/random.h"
#include "protocol/account_generated.h"
#include "protocol/mail_generated.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/progress_tables.h"

namespace backend {
namespace {

// Players get gold for each copy of a card that they don't need for its upgrades. Returns the total gold for a player
// who has got `copies` copies so far.
int SurplusGold(int card, int copies) {
  constexpr int GoldPerCopy[] = {5, 20, 100, 400};  // by rating
  const int rating = TBL::CARDDATA_TABLE::FindById(card)->CardRating;
  const auto last_upgrade =
      TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(rating, GameConstant("MaxLevel")->IntValue - 1));
  if (!last_upgrade) return 0;
  const int needed_copies = last_upgrade->UpgradeCount;  // UpgradeCount includes the copies for all earlier upgrades
  return std::max(copies - needed_copies, 0) * GoldPerCopy[rating - 1];
}

// Adds copies of a card to the account and to `received`, which is a Reward or an OpenedPack.
template <class Received>
void GiveCard(Account& account, int id, int count, Received& received) {
  Card* const owned = account.FindCard(id);
  const int old_count = owned ? owned->count : 0;
  // The first level of a new card. If the account already has the card, messages to clients must contain 0 instead.
  const int level = owned ? 0 : TBL::CARDDATA_TABLE::FindById(id)->StartCardLv;
  const int gold = SurplusGold(id, old_count + count) - SurplusGold(id, old_count);
  if (owned)
    owned->count += count;
  else
    account.cards.emplace_back(id, level, count);
  if (gold == 0) {
    AddTo(received.cards, {id, level, count});
    return;
  }
  account.Add(Id(UserItemType::Gold), gold);
  // This entry contains all `count` copies, even if only some of them are surplus. So none of them are added to
  // received.cards.
  received.surplus.push_back({id, level, count, {Id(UserItemType::Gold), gold}});
}

List<int> CardsOf(int rating) {
  List<int> cards;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardRating == rating && card->CardType != E_CARDTYPE::Monster)
      cards.push_back(card->CardID);
  return cards;
}

int RandomIndex(int size) { return engine::Random::Range(0, size); }

// Gives `copies` copies of cards with this rating, spread over up to `max_cards` random cards.
void DealCards(Account& account, int rating, int copies, int max_cards, OpenedPack& opened) {
  List<int> cards = CardsOf(rating);
  List<Card> dealt;
  // Draws different cards, with one copy of each.
  for (; copies > 0 && std::ssize(dealt) < max_cards && !cards.empty(); --copies) {
    const auto drawn = cards.begin() + RandomIndex(static_cast<int>(cards.size()));
    dealt.push_back({*drawn, 0, 1});
    cards.erase(drawn);
  }
  // Distributes the remaining copies among these cards at random.
  for (; copies > 0 && !dealt.empty(); --copies) ++dealt[RandomIndex(static_cast<int>(dealt.size()))].count;
  for (const Card& card : dealt) GiveCard(account, card.id, card.count, opened);
}

int RandomRating(const TBL::CARDPACKDATA& pack) {
  int random_number = engine::Random::Range(0, 10000);
  int rating = 1;
  for (const int ratio : {pack.CardCRatio, pack.CardRRatio, pack.CardSRRatio}) {
    random_number -= ratio;
    if (random_number < 0) break;
    ++rating;
  }
  return rating;
}

}  // namespace

OpenedPack OpenPack(Account& account, int pack, int player_class) {
  const auto row = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack, player_class));
  ++account.quests.uncounted_packs;
  OpenedPack opened{pack};
  const auto give = [&](UserItemType type, int count) {
    if (count > 0) {
      account.Add(Id(type), count);
      opened.items.push_back({Id(type), count});
    }
  };
  give(UserItemType::Gold, row->GoldAmount);
  if (engine::Random::Range(0.f, 1.f) < row->GemRatio) give(UserItemType::Cash, row->GemAmount);

  int copies[] = {row->GuaranteeCardC, row->GuaranteeCardR, row->GuaranteeCardSR, row->GuaranteeCardSSR};
  int remaining = row->MaxCardAmount - std::reduce(std::begin(copies), std::end(copies));
  for (; remaining > 0; --remaining) ++copies[RandomRating(*row) - 1];
  // Clients can show eight things from a pack. One is gold, and another one may be jewels. This leaves room for seven
  // different cards, or for six if there are jewels.
  const int max_cards[] = {opened.items.size() > 1 ? 2 : 3, 2, 1, 1};  // by rating
  for (int i = 0; i < 4; ++i) DealCards(account, i + 1, copies[i], max_cards[i], opened);
  return opened;
}

void Reward::Unpack() {
  for (const OpenedPack& pack : packs) {
    for (const Item& item : pack.items) AddTo(items, item);
    for (const Card& card : pack.cards) AddTo(cards, card);
    surplus.insert(surplus.end(), pack.surplus.begin(), pack.surplus.end());
  }
  packs.clear();
}

void Reward::Flatten() {
  Unpack();
  for (const Surplus& entry : std::exchange(surplus, {})) {
    AddTo(items, entry.replacement);
    // The account keeps surplus copies of a card, although the player gets gold for them. So `cards` must contain them.
    if (TBL::ITEMDATA_TABLE::FindById(entry.id)->ItemType == UserItemType::Card)
      AddTo(cards, {entry.id, entry.level, entry.count});
  }
}

// Gives something that the account stores only as a count in Account::items, such as gold or the season pass.
static void GiveCounted(Account& account, const Item& item, std::int64_t now, Reward& reward) {
  const auto type = TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType;
  const int old_count = account.Count(item.id);
  int change = item.count;  // negative, for example, when a player loses trophies
  if (type == UserItemType::SeasonPassTier)
    change = std::min(change, TBL::SEASONPASSDATA_TABLE::RowsRef().back()->SeasonPassTier - old_count);
  change = std::max(change, -old_count);
  account.Add(item.id, change);
  reward.items.push_back({item.id, change});
  if (type != UserItemType::SeasonPassTicket) return;
  const bool had_pass = old_count > 0, has_pass = old_count + change > 0;
  const int added_passes = has_pass - had_pass;  // -1 if the player has lost the pass
  if (const auto season = CurrentSeason(now)) ChangePassTickets(account, season->SeasonID, added_passes);
}

void Give(Account& account, const Item& item, std::int64_t now, Reward& reward) {
  const auto add_item = [&] { reward.items.push_back(item); };
  const auto give_jewels_instead = [&](int jewels) {
    account.Add(Id(UserItemType::Cash), jewels);
    reward.surplus.push_back({item.id, 0, item.count, {Id(UserItemType::Cash), jewels}});
  };
  switch (const auto type = TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType) {
    case UserItemType::Card: GiveCard(account, item.id, item.count, reward); break;
    case UserItemType::CardPack:
      for (int i = 0; i < item.count; ++i) reward.packs.push_back(OpenPack(account, item.id, account.player_class));
      break;
    case UserItemType::Emoticon:
      if (std::ranges::count(account.emoticons, item.id, &Emoticon::id)) {
        give_jewels_instead(30);
        return;
      }
      account.emoticons.push_back({item.id, 0, now});
      add_item();
      break;
    case UserItemType::Avatar:
      if (std::ranges::count(account.avatars, item.id)) {
        give_jewels_instead(100);
        return;
      }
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
          ticket != account.tickets.end()) {
        ticket->count += item.count;
        add_item();
        return;
      }
      GiveCounted(account, item, now, reward);
  }
}

bool IsPack(const Item& item) { return TBL::ITEMDATA_TABLE::FindById(item.id)->ItemType == UserItemType::CardPack; }

Reward Give(Account& account, const List<Item>& items, std::int64_t now) {
  // Packs must be opened last, because clients also add the cards from packs last. If a reward contains a new card
  // several times, only the first entry has the card's level, and clients need the level when they first add the card.
  List<Item> sorted = items;
  std::ranges::stable_partition(sorted, [](const Item& item) { return !IsPack(item); });
  Reward reward;
  for (const Item& item : sorted) Give(account, item, now, reward);
  return reward;
}

Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now) {
  Reward reward = Give(account, items, now);
  reward.Unpack();
  return reward;
}

// Whether the reward contains tickets, or the season pass, which brings tickets.
static bool RewardChangesTickets(const Account& account, const Reward& reward) {
  return std::ranges::any_of(reward.items, [&](const Item& item) {
    return item.id == Id(UserItemType::SeasonPassTicket) || std::ranges::count(account.tickets, item.id, &Ticket::id);
  });
}

void SendTicketsIfRewarded(Session& session, const Account& account, const Reward& reward) {
  if (RewardChangesTickets(account, reward))
    session.Send<NetworkVeltrane::S2C_User_Ticket_Update>(ToRecords(account.tickets));
}

CardPack* PutIntoFreeSlot(Account& account, int pack) {
  const auto slot = std::ranges::find(account.packs, 0, &CardPack::id);
  if (slot == account.packs.end()) return nullptr;
  slot->id = pack;
  slot->player_class = account.player_class;
  return &*slot;
}

void GivePresent(Session& session, Account& account, const Item& item, std::int64_t now) {
  Item rest = item;
  std::vector<Record<NetworkVeltrane::st_cardpack_info>> new_packs;
  if (IsPack(item))
    for (; rest.count > 0; --rest.count) {
      const CardPack* const slot = PutIntoFreeSlot(account, item.id);
      if (!slot) break;
      new_packs.push_back(ToRecord(static_cast<size_t>(slot - account.packs.data()), *slot));
    }
  Reward reward;
  if (rest.count != 0) Give(account, rest, now, reward);
  reward.Flatten();
  session.Send<NetworkVeltrane::S2C_User_Data_Changed>(0, ToRecords(reward.items), ToRecords(reward.cards), new_packs);
  SendTicketsIfRewarded(session, account, reward);
}

void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now) {
  AddMail(account, name + "_Title", name + "_Text", items, now);
}

void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now) {
  constexpr const char* Sender = "Mail_Nollo";  // id of the sender's name in the text table
  constexpr std::int64_t DaysKept = 30;
  List<Mail>& mails = account.mails;
  const auto without_items = std::ranges::find_if(mails, [](const Mail& mail) { return mail.items.empty(); });
  if (std::ssize(mails) >= MailBoxSize && without_items != mails.end()) mails.erase(without_items);
  mails.push_back({++account.last_mail, Sender, title, text, now, now + DaysKept * DaySeconds, false, items});
}

bool DeleteExpiredMails(Account& account, std::int64_t now) {
  return std::erase_if(account.mails, [now](const Mail& mail) { return mail.expires_at <= now; }) > 0;
}

List<Mail> VisibleMails(const Account& account) {
  const List<Mail>& mails = account.mails;
  return {mails.begin(), mails.begin() + std::min(std::ssize(mails), MailBoxSize)};
}

void SendMails(Session& session, const Account& account) {
  session.Send<NetworkVeltrane::S2C_User_Post_Data>(0, ToRecords(VisibleMails(account)));
}

std::optional<List<Item>> Pay(Account& account, const Item& price) {
  if (price.id == 0 || price.count <= 0) return List<Item>{};
  // Bought jewels are a separate item, which is spent last.
  const int bought_id = price.id == Id(UserItemType::Cash) ? Id(UserItemType::ChargedCash) : 0;
  const int count = account.Count(price.id), bought_count = bought_id ? account.Count(bought_id) : 0;
  if (ClampedSum(count, bought_count) < price.count) return std::nullopt;
  const int paid = std::min(count, price.count);
  List<Item> changes;
  if (paid > 0) changes.push_back({price.id, -paid});
  if (paid < price.count) changes.push_back({bought_id, paid - price.count});
  for (const Item& change : changes) account.Add(change.id, change.count);
  return changes;
}

}  // namespace backend
