#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/account.h"
#include "tables/item_tables.h"

namespace backend {

struct Session;

// A reward that the account had too many of, and what it got instead. Answers list it apart from all other rewards.
struct Surplus {
  int id = 0, level = 0, count = 0;
  Item instead = {};
};

struct OpenedPack {
  int id = 0;
  List<Item> items = {};
  List<Card> cards = {};
  List<Surplus> over = {};
};

// What an account got, in the form of answers: only cards that are new to the account have a level.
struct Reward {
  List<Item> items;
  List<Card> cards;
  List<OpenedPack> packs;
  List<Surplus> over;

  void Unpack();   // for answers without a field for packs
  void Flatten();  // for answers without a field for packs or surplus
};

template <class Thing>  // an item or a card
void AddTo(List<Thing>& things, const Thing& change) {
  const auto found = std::ranges::find(things, change.id, &Thing::id);
  if (found == things.end())
    things.push_back(change);
  else
    found->count += change.count;
}

// Add the items to the account. Card packs are opened at once.
void Give(Account& account, const Item& item, std::int64_t now, Reward& reward);
Reward Give(Account& account, const List<Item>& items, std::int64_t now);
Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now);
OpenedPack OpenPack(Account& account, int pack, int player_class);

// Clients learn of tickets, including those that come with the season pass, only from a separate message.
bool HasTickets(const Account& account, const Reward& reward);
void TellTickets(Session& session, const Account& account, const Reward& reward);

// Puts a card pack into a free slot; null when there is none.
CardPack* KeepPack(Account& account, int pack);

// Adds a mail with the texts `name`_Title and `name`_Text, or with the given ones. A full mail box drops its oldest
// mail without goods; if all have some, the new mail stays hidden until there is room. Call TellMails afterwards.
constexpr std::ptrdiff_t MailPlaces = 100;
void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now);
void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now);
bool DropEndedMails(Account& account, std::int64_t now);  // returns whether there were any
List<Mail> MailBox(const Account& account);               // the mails that the player can see
void TellMails(Session& session, const Account& account);

// Gives the player something outside of an answer. A card pack goes into a free slot; without one, it is opened.
void Present(Session& session, Account& account, const Item& item, std::int64_t now);

// Returns the changes, or nothing if the account can't afford the price. Free jewels are spent before bought ones.
std::optional<List<Item>> Pay(Account& account, const Item& price);

// The item id of a currency, point or ticket, which is the number of its type.
constexpr int Id(UserItemType type) { return static_cast<int>(type); }

}  // namespace backend
