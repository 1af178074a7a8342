#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/account.h"
#include "tables/item_tables.h"

namespace backend {

struct Session;

// What an account has too much of, and what it got instead. Answers tell of it in a list of its own, and only there.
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

// What an account got, as answers tell it: cards that it did not have with their level, others without.
struct Reward {
  List<Item> items;
  List<Card> cards;
  List<OpenedPack> packs;
  List<Surplus> over;

  void Unpack();   // for answers that have no place for packs
  void Flatten();  // for those that have none for what is too much, either
};

template <class Thing>  // an item or a card
void AddTo(List<Thing>& things, const Thing& change) {
  const auto found = std::ranges::find(things, change.id, &Thing::id);
  if (found == things.end())
    things.push_back(change);
  else
    found->count += change.count;
}

// Card packs are opened at once.
void Give(Account& account, const Item& item, std::int64_t now, Reward& reward);
Reward Give(Account& account, const List<Item>& items, std::int64_t now);
Reward GiveUnpacked(Account& account, const List<Item>& items, std::int64_t now);
OpenedPack OpenPack(Account& account, int pack, int player_class);

// The client takes tickets from a notice of their own alone, also those that come with the season pass.
bool HasTickets(const Account& account, const Reward& reward);
void TellTickets(Session& session, const Account& account, const Reward& reward);

// Puts a card pack into a free slot; null when there is none.
CardPack* KeepPack(Account& account, int pack);

// With the texts `name`_Title and `name`_Text, or with others. A full box loses its oldest mail without goods. When all
// have some, the new one waits for a place. The player hears of it by a notice of the whole box.
constexpr std::ptrdiff_t MailPlaces = 100;
void AddMail(Account& account, const std::string& name, const List<Item>& items, std::int64_t now);
void AddMail(
    Account& account, const std::string& title, const std::string& text, const List<Item>& items, std::int64_t now);
bool DropEndedMails(Account& account, std::int64_t now);  // whether there were any
List<Mail> MailBox(const Account& account);               // those that have a place
void TellMails(Session& session, const Account& account);

// Something that the player did not ask for. A card pack goes into an empty slot, as those that are won.
void Present(Session& session, Account& account, const Item& item, std::int64_t now);

// The changes, or nothing when the account can't afford it. Jewels are taken from the free ones first.
std::optional<List<Item>> Pay(Account& account, const Item& price);

constexpr int Id(UserItemType type) { return static_cast<int>(type); }  // a currency, point or ticket has its type's

}  // namespace backend
