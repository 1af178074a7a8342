#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/account.h"
#include "tables/item_tables.h"

namespace backend {

struct Session;

// Something that the account got but can't use, such as a second copy of an avatar, and the item that it got in
// exchange. Messages list surplus separately from other rewards.
struct Surplus {
  int id = 0, level = 0, count = 0;
  Item replacement = {};
};

struct OpenedPack {
  int id = 0;
  List<Item> items = {};
  List<Card> cards = {};
  List<Surplus> surplus = {};
};

// What an account got, in the form in which messages list it: the level of a card is 0 unless the account got its first
// copy.
struct Reward {
  List<Item> items;
  List<Card> cards;
  List<OpenedPack> packs;
  List<Surplus> surplus;

  // For messages that have no field for packs: moves the packs' contents into the other lists.
  void Unpack();
  // For messages that have fields only for items and cards: moves the packs' contents and the surplus into these lists.
  void Flatten();
};

// Adds to the entry with the same id, or appends a new one. `Entry` is Item or Card.
template <class Entry>
void AddTo(List<Entry>& entries, const Entry& added) {
  const auto found = std::ranges::find(entries, added.id, &Entry::id);
  if (found == entries.end())
    entries.push_back(added);
  else
    found->count += added.count;
}

// Adds items to the account, and opens card packs at once. What the account got is returned, or added to `reward`.
void Give(Account& account, const Item& item, std::int64_t now, Reward& reward);
Reward Give(Account& account, const List<Item>& items, std::int64_t now);
Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now);  // see Reward::Unpack
OpenedPack OpenPack(Account& account, int pack, int player_class);  // also adds the contents to the account

// Whether a reward has changed the account's tickets, directly or through the season pass. Clients take the number of
// tickets only from a separate message, which SendTicketsIfRewarded sends.
bool HasTickets(const Account& account, const Reward& reward);
void SendTicketsIfRewarded(Session& session, const Account& account, const Reward& reward);

// Puts a card pack into a free slot, and returns the slot; null when none is free.
CardPack* PutIntoFreeSlot(Account& account, int pack);

constexpr std::ptrdiff_t MailBoxSize = 100;
// Adds a mail with this title and text, or with those that the text table has as `name`_Title and `name`_Text. A full
// mail box drops its oldest mail without items. If all mails have items, the new mail stays hidden until there is room.
// Call SendMails afterwards.
void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now);
void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now);
bool DeleteExpiredMails(Account& account, std::int64_t now);  // returns whether there were any
List<Mail> VisibleMails(const Account& account);              // the mails that the player can see
void SendMails(Session& session, const Account& account);

// Gives the player an item, and sends a message about it. A card pack goes into a free slot; if there is none, it is
// opened at once.
void GivePresent(Session& session, Account& account, const Item& item, std::int64_t now);

// Takes the price from the account, and returns the changes of its items. Returns nothing if the account can't afford
// the price. Free jewels are spent before bought ones.
std::optional<List<Item>> Pay(Account& account, const Item& price);

// The item id of a currency, point or ticket, which is the number of its type.
constexpr int Id(UserItemType type) { return static_cast<int>(type); }

}  // namespace backend
