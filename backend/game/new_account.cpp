#include "backend/game/new_account.h"

#include <algorithm>

#include <fmt/format.h>

#include "backend/game/game_data.h"
#include "backend/game/missions.h"
#include "backend/game/new_day.h"
#include "backend/game/quests.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "tables/avatar_tables.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/item_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/quest_tables.h"
#include "tables/shop_tables.h"

namespace backend {
namespace {

constexpr int FirstAvatar = 8000100, FirstFavourite = 1006000, SmallPack = 9001000, WelcomePack = 9002000;
constexpr int DeckCount = 6, DeckSize = 8, PackSlotCount = 4, EmoticonCount = 6;
constexpr int InitialExperience = 15;  // the card upgrade in the tutorial then raises the player to level 2
constexpr int Gold = Id(UserItemType::Gold), Jewels = Id(UserItemType::Cash);

// Gives the account all common cards except monsters. Fills each deck with the same eight of these cards: characters
// first, and then other cards if there are too few characters.
void GiveCards(Account& account) {
  List<int> deck;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef()) {
    if (!card->OnOff || card->CardRating != 1 || card->CardType == E_CARDTYPE::Monster) continue;
    account.cards.push_back({card->CardID, card->StartCardLv, 3});
    deck.push_back(card->CardID);
  }
  std::ranges::stable_sort(deck, {}, [](int id) { return TBL::CARDDATA_TABLE::FindById(id)->CardType; });
  if (deck.size() > DeckSize) deck.resize(DeckSize);
  account.decks.assign(DeckCount, {"", deck});
}

// Adds the kinds of tickets that the account does not have yet.
void GiveTickets(Account& account) {
  const auto give = [&](UserItemType type, int count) {
    if (!std::ranges::count(account.tickets, Id(type), &Ticket::id))
      account.tickets.push_back({Id(type), count, count, StartOfNextDay(account.last_day)});
  };
  give(UserItemType::PVETicket, 5);
  give(UserItemType::CoopTicket, 5);
  give(UserItemType::DeathMatchModeTicket, 1);  // battles don't use it up, but clients require one
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef()) {
    if (mode->PlayCount == 0) continue;
    if (mode->ModeType == EventModeType::AIEventMode) give(UserItemType::AIEventModeTicket, mode->PlayCount);
    if (mode->ModeType == EventModeType::RandomDeckMode) give(UserItemType::RandomDeckModeTicket, mode->PlayCount);
    if (mode->ModeType == EventModeType::MirrorMode) give(UserItemType::MirrorModeTicket, mode->PlayCount);
  }
}

// Returns the id of the card pack that a player has after the tutorial steps in `tutorial`, or 0 if there is none.
int PackAfter(int tutorial) {
  if (HasTutorialStep(tutorial, TutorialID::EndTutorial)) return SmallPack;
  return HasTutorialStep(tutorial, TutorialID::MazeEnd) ? FirstVictoryPack : 0;
}

}  // namespace

void FillNewAccount(Account& account, std::int64_t now, int tutorial) {
  if (HasTutorialStep(tutorial, TutorialID::CreateNicName)) account.nickname = fmt::format("Heir{}", account.uaid);
  account.created_at = now;
  account.standing.past_season.id = LastEndedSeason(now);
  account.tutorial = tutorial;
  account.favourite = FirstFavourite;
  account.avatar = FirstAvatar;
  account.avatars = {FirstAvatar};
  account.settings = {{static_cast<int>(PushType::CardPack), true}, {static_cast<int>(PushType::DailyReward), true}};
  account.items = {{Gold, 1000}, {Jewels, 100}, {Id(UserItemType::Exp), InitialExperience}};
  GiveCards(account);
  GiveTickets(account);
  account.packs.assign(PackSlotCount, {});
  if (const int pack = PackAfter(tutorial)) account.packs[0] = {.id = pack, .player_class = account.player_class};
  account.masteries.assign(DeckCount, {"", 0, List<int>(TBL::MASTERYDATA_TABLE::RowsRef().size(), 0)});

  for (const auto& emoticon : TBL::EMOTICONDATA_TABLE::RowsRef())
    if (emoticon->OnOff && account.emoticons.size() < EmoticonCount)
      account.emoticons.push_back({emoticon->EmoID, static_cast<int>(account.emoticons.size()) + 1, now});

  StartNextMission(account.guide_mission);
  AddMail(account, "Mail_Welcome", {{Gold, 500}, {Jewels, 50}, {WelcomePack, 1}}, now);
  account.maze_theme = TBL::MAZEROTATIONDATA_TABLE::RowsRef().at(0)->MazeThemeID;
  BeginDay(account, now);
}

void AdaptToTables(Account& account) {
  GiveTickets(account);
  for (MasteryDeck& deck : account.masteries) deck.levels.resize(TBL::MASTERYDATA_TABLE::RowsRef().size());
  AdaptToTables(account.guide_mission);
  for (CardPack& pack : account.packs) {
    if (!pack.id || TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack.id, pack.player_class))) continue;
    pack.id = SmallPack;
    pack.player_class = account.player_class;
  }
  // Removes items that the tables no longer contain. They would prevent the player from taking the mail's other items.
  for (Mail& mail : account.mails)
    std::erase_if(mail.items, [](const Item& item) { return !TBL::ITEMDATA_TABLE::FindById(item.id); });
  for (Quest& quest : account.quests.slots) {
    if (!quest.id) continue;
    constexpr int Done = static_cast<int>(QuestState::Done);
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id);
    if (!row) {
      quest = DrawQuest(account);
    } else if (quest.state == Done || quest.count >= row->QuestCount) {
      // The quest's goal may be lower or higher now. Clients only offer the reward if `count` is equal to the goal.
      quest = {quest.id, Done, row->QuestCount};
    }
  }
  if (!TBL::QUESTCARDPACKDATA_TABLE::FindById(account.quests.offered_pack)) OfferNextPack(account.quests);
  const auto is_missing = [](const BonusOffer& offer) {
    return offer.random_id ? !TBL::BONUSSHOPRANDOMDATA_TABLE::FindById(offer.random_id)
                           : !TBL::BONUSSHOPSEQDATA_TABLE::FindById(offer.sequence_id);
  };
  if (std::ranges::any_of(account.shop.bonus, is_missing)) FillBonusShop(account.shop);
}

}  // namespace backend
