#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/account.h"
#include "tables/item_tables.h"

namespace backend {

struct Session;

// A reward that the account had too many of, and the item that it got in its place. Answers list surplus apart from all
// other rewards.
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

// What an account got, as answers list it: only cards that are new to the account have a level.
struct Reward {
  List<Item> items;
  List<Card> cards;
  List<OpenedPack> packs;
  List<Surplus> surplus;

  // For answers that have no field for packs: moves the packs' contents into the other lists.
  void Unpack();
  // For answers that have no field for packs and surplus either: also moves the surplus into `items` and `cards`.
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

// These add the items to the account. Card packs are opened at once.
void Give(Account& account, const Item& item, std::int64_t now, Reward& reward);
Reward Give(Account& account, const List<Item>& items, std::int64_t now);
Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now);
OpenedPack OpenPack(Account& account, int pack, int player_class);

// Clients take the number of tickets only from a separate message, also for tickets that the season pass brings.
bool HasTickets(const Account& account, const Reward& reward);
void SendTicketsIfRewarded(Session& session, const Account& account, const Reward& reward);

// Puts a card pack into a free slot, and returns the slot; null when none is free.
CardPack* PutIntoFreeSlot(Account& account, int pack);

// Adds a mail with the texts `name`_Title and `name`_Text, or with `title` and `text`. A full mail box drops its oldest
// mail without items. If all mails have items, the new one stays hidden until there is room. Call SendMails afterwards.
constexpr std::ptrdiff_t MailBoxSize = 100;
void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now);
void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now);
bool DeleteExpiredMails(Account& account, std::int64_t now);  // returns whether there were any
List<Mail> VisibleMails(const Account& account);              // the mails that the player can see
void SendMails(Session& session, const Account& account);

// Gives the player an item that is not part of an answer, and sends a message about it. A card pack goes into a free
// slot; if there is none, it is opened at once.
void GivePresent(Session& session, Account& account, const Item& item, std::int64_t now);

// Returns the changes of the account's items, or nothing if it can't afford the price. Free jewels are spent before
// bought ones.
std::optional<List<Item>> Pay(Account& account, const Item& price);

// The item id of a currency, point or ticket, which is the number of its type.
constexpr int Id(UserItemType type) { return static_cast<int>(type); }

}  // namespace backend
