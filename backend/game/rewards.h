#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/account.h"
#include "tables/item_tables.h"

namespace backend {

struct Session;

// Something that the account got but can't use, such as an avatar that it already had.
struct Surplus {
  int id = 0, level = 0, count = 0;
  Item replacement = {};  // what the account got in exchange
};

struct OpenedPack {
  int id = 0;
  List<Item> items = {};
  List<Card> cards = {};
  List<Surplus> surplus = {};
};

// What an account got. In `cards`, the level is 0 if the account already had the card, since clients expect this.
struct Reward {
  List<Item> items;
  List<Card> cards;
  List<OpenedPack> packs;
  List<Surplus> surplus;

  // Moves the contents of packs into the other lists, for messages that have no field for packs.
  void Unpack();
  // Moves the contents of packs, and what the player got in exchange for surplus, into `items` and `cards`. This is for
  // messages that have only these two fields.
  void Flatten();
};

// Adds the count of `added` to the entry with the same id, or appends `added`. `Entry` is Item or Card.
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
Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now);  // also calls Unpack
OpenedPack OpenPack(Account& account, int pack, int player_class);  // also adds the contents to the account

// Sends the client the new numbers of tickets if the reward has changed them. Call this after sending a reward, because
// clients don't add the reward's tickets themselves.
void SendTicketsIfRewarded(Session& session, const Account& account, const Reward& reward);

bool IsPack(const Item& item);  // whether the item is a card pack
// Puts a card pack into a free slot, and returns the slot; null when none is free.
CardPack* PutIntoFreeSlot(Account& account, int pack);

constexpr std::ptrdiff_t MailBoxSize = 100;
// Adds a mail. Call SendMails afterwards. If the mail box is full, the oldest mail that has no items is deleted. If all
// mails have items, the new one stays hidden until there is room.
void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now);
// Adds a mail whose title and text are in the text table. Their keys are `name` with "_Title" and "_Text" appended.
void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now);
bool DeleteExpiredMails(Account& account, std::int64_t now);  // returns whether any mail was deleted
List<Mail> VisibleMails(const Account& account);
void SendMails(Session& session, const Account& account);

// Gives the player an item, and sends a message about it. A card pack goes into a free slot. If there is none, the pack
// is opened at once.
void GivePresent(Session& session, Account& account, const Item& item, std::int64_t now);

// Takes the price from the account. Returns the changes of the account's items, such as {id, -5}, or nothing if the
// account can't afford the price.
std::optional<List<Item>> Pay(Account& account, const Item& price);

// Some types, such as Gold, have only one item, whose id is equal to the number of the type. This function returns that
// id. Don't use it for types with several items, such as Card.
constexpr int Id(UserItemType type) { return static_cast<int>(type); }

inline bool HasSeasonPass(const Account& account) { return account.Count(Id(UserItemType::SeasonPassTicket)) > 0; }

}  // namespace backend
