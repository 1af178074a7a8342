#include "backend/game/new_account.h"

#include <algorithm>

#include <fmt/format.h>

#include "backend/game/days.h"
#include "backend/game/game_data.h"
#include "backend/game/missions.h"
#include "backend/game/quests.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "tables/avatar_tables.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/quest_tables.h"
#include "tables/shop_tables.h"

namespace backend {
namespace {

constexpr int FirstAvatar = 8000100, FirstFavourite = 1006000, FirstPack = 9001000, WelcomePack = 9002000;
constexpr int Decks = 6, CardsOfDeck = 8, PackSlots = 4, Emoticons = 6;
constexpr int HasName = 1, FirstBattle = 4, Finished = 64;  // steps of the tutorial
constexpr int Experience = 15;  // just enough for the tutorial's first card upgrade to bring level 2
constexpr int Gold = Id(UserItemType::Gold), Jewels = Id(UserItemType::Cash);

// Gives all common cards. The decks hold the first characters among them, followed by other cards if there is room.
void GiveCards(Account& account) {
  List<int> deck;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef()) {
    if (!card->OnOff || card->CardRating != 1 || card->CardType == E_CARDTYPE::Monster) continue;
    account.cards.push_back({card->CardID, card->StartCardLv, 3});
    deck.push_back(card->CardID);
  }
  std::ranges::stable_sort(deck, {}, [](int id) { return TBL::CARDDATA_TABLE::FindById(id)->CardType; });
  if (deck.size() > CardsOfDeck) deck.resize(CardsOfDeck);
  account.decks.assign(Decks, {"", deck});
}

// Adds the kinds of tickets that the account does not have yet.
void GiveTickets(Account& account) {
  const auto give = [&](UserItemType type, int count) {
    if (!std::ranges::count(account.tickets, Id(type), &Ticket::id))
      account.tickets.push_back({Id(type), count, count, NextDay(account.last_day)});
  };
  give(UserItemType::PVETicket, 5);
  give(UserItemType::CoopTicket, 5);
  give(UserItemType::DeathMatchModeTicket, 1);  // never spent, but its page doesn't open without one
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef()) {
    if (mode->PlayCount == 0) continue;
    if (mode->ModeType == EventModeType::AIEventMode) give(UserItemType::AIEventModeTicket, mode->PlayCount);
    if (mode->ModeType == EventModeType::RandomDeckMode) give(UserItemType::RandomDeckModeTicket, mode->PlayCount);
    if (mode->ModeType == EventModeType::MirrorMode) give(UserItemType::MirrorModeTicket, mode->PlayCount);
  }
}

}  // namespace

void FillNewAccount(Account& account, std::int64_t now, int tutorial) {
  if (tutorial & HasName) account.nickname = fmt::format("Heir{}", account.uaid);
  account.created = now;
  account.standing.past_season.id = LastEndedSeason(now);
  account.tutorial = tutorial;
  account.favourite = FirstFavourite;
  account.avatar = FirstAvatar;
  account.avatars = {FirstAvatar};
  account.settings = {{static_cast<int>(PushType::CardPack), true}, {static_cast<int>(PushType::DailyReward), true}};
  account.items = {{Gold, 1000}, {Jewels, 100}, {Id(UserItemType::Exp), Experience}};
  GiveCards(account);
  GiveTickets(account);
  account.packs.assign(PackSlots, {});
  const int pack = tutorial & Finished ? FirstPack : tutorial & FirstBattle ? FirstVictoryBag : 0;
  if (pack) account.packs[0] = {.id = pack, .player_class = account.player_class};
  account.masteries.assign(Decks, {"", 0, List<int>(TBL::MASTERYDATA_TABLE::RowsRef().size(), 0)});

  for (const auto& emoticon : TBL::EMOTICONDATA_TABLE::RowsRef())
    if (emoticon->OnOff && account.emoticons.size() < Emoticons)
      account.emoticons.push_back({emoticon->EmoID, static_cast<int>(account.emoticons.size()) + 1, now});

  StartNextMission(account.missions);
  AddMail(account, "Mail_Welcome", {{Gold, 500}, {Jewels, 50}, {WelcomePack, 1}}, now);
  account.maze_theme = TBL::MAZEROTATIONDATA_TABLE::RowsRef().at(0)->MazeThemeID;
  BeginDay(account, now);
}

void AdaptToTables(Account& account) {
  GiveTickets(account);
  for (MasteryDeck& deck : account.masteries) deck.levels.resize(TBL::MASTERYDATA_TABLE::RowsRef().size());
  AdaptToTables(account.missions);
  for (CardPack& pack : account.packs) {
    if (!pack.id || TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack.id, pack.player_class))) continue;
    pack.id = FirstPack;
    pack.player_class = account.player_class;
  }
  for (Quest& quest : account.quests.slots)
    if (quest.id && !TBL::QUESTDATA_TABLE::FindById(quest.id)) quest = DrawQuest(account);
  if (!TBL::QUESTCARDPACKDATA_TABLE::FindById(account.quests.pack)) StartNextPack(account.quests);
  const auto is_missing = [](const BonusOffer& offer) {
    return offer.random ? !TBL::BONUSSHOPRANDOMDATA_TABLE::FindById(offer.random)
                        : !TBL::BONUSSHOPSEQDATA_TABLE::FindById(offer.sequence);
  };
  if (std::ranges::any_of(account.shop.bonus, is_missing)) FillBonusShop(account.shop);
}

}  // namespace backend
