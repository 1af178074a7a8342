// Requests about cards, decks, masteries, avatars and emoticons.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/collection_generated.h"
#include "protocol/enums.h"
#include "protocol/profile_generated.h"
#include "tables/card_tables.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

constexpr int Failed = 1;

bool IsCharacter(int card) {
  const auto row = TBL::CARDDATA_TABLE::FindById(card);
  return row && row->CardType == E_CARDTYPE::Character;
}

// Whether the player can choose the entry `index` from a list of `count` decks or sets of masteries. The last entry is
// only for owners of the season pass.
bool CanChoose(const Account& account, size_t index, size_t count) {
  return index + 1 < count || (index < count && HasSeasonPass(account));
}

// Callers don't check the client's index: if it is invalid, List throws an exception, and the request has no effect.
void SetNameIfValid(std::string& name, const std::string& new_name) {
  // Clients cut names to 30 bytes of UTF-8. This can leave only the first byte of the last character. Some clients
  // replace this byte with U+FFFD, which takes 3 bytes. So a name can have 29 + 3 bytes.
  constexpr size_t MaxBytes = 32;
  if (new_name.size() <= MaxBytes) name = new_name;
}

// Gives the player experience, which can raise the player's level. Adds the changes of items to `changes`. Returns the
// number of new levels.
int GiveExperience(Account& account, int experience, std::int64_t now, List<Item>& changes) {
  const auto give = [&](UserItemType type, int count) {
    const Reward reward = Give(account, {{Id(type), count}}, now);
    changes.insert(changes.end(), reward.items.begin(), reward.items.end());
  };
  give(UserItemType::Exp, experience);
  const int old_level = account.level;
  for (;;) {
    const auto next_level = TBL::NOLLOLEVELDATA_TABLE::FindById(account.level + 1);
    if (!next_level || account.Count(Id(UserItemType::Exp)) < next_level->AccumulateExp) break;
    give(UserItemType::MasteryPoint, next_level->MasteryPoint);
    ++account.level;
  }
  return account.level - old_level;
}

void AddCardHandlers(GameServer& server) {
  server.On<C2S_User_Card_Upgrade>([&server](Session& session, Account& account, const C2S_User_Card_Upgrade& request) {
    const auto refuse = [&](int result) { session.Refuse<S2C_User_Card_Upgrade>(result); };
    Card* const card = account.FindCard(request.NCardID());
    if (!card || card->level >= GameConstant("MaxLevel")->IntValue) {
      refuse(Failed);
      return;
    }
    const int rating = TBL::CARDDATA_TABLE::FindById(card->id)->CardRating;
    const auto step = TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(rating, card->level));
    if (!step || card->count < step->UpgradeCount) {
      refuse(Failed);
      return;
    }
    const auto paid = Pay(account, {step->ItemID, step->UpgradeCost});
    if (!paid) {
      refuse(Failed);
      return;
    }
    ++card->level;

    List<Item> changes = *paid;
    const int new_levels = GiveExperience(account, step->Exp, server.Now(), changes);
    const Card change{.id = card->id, .level = 1, .count = 0};  // the client adds these numbers to those of the card
    session.Send<S2C_User_Card_Upgrade>(0, ToRecord(change), ToRecords(changes), new_levels);
    CountDeed(session, account, Deed::LevelCard);
  });

  server.On<C2S_User_PreferCard_Change>(
      [](Session& session, Account& account, const C2S_User_PreferCard_Change& request) {
    const bool is_owned = account.FindCard(request.NCardID());
    if (is_owned) account.favourite = request.NCardID();
    session.Send<S2C_User_PreferCard_Change>(is_owned ? 0 : Failed, account.favourite);
  });
}

void AddDeckHandlers(GameServer& server) {
  // If the new card is already in the deck, it changes places with the card that it replaces.
  server.On<C2S_User_Deck_Update>([](Session& session, Account& account, const C2S_User_Deck_Update& request) {
    const auto deck = static_cast<size_t>(request.Slot()), index = static_cast<size_t>(request.DeckIndex());
    const auto refuse = [&](SERVER_ERROR error) { session.Refuse<S2C_User_Deck_Update>(static_cast<int>(error)); };
    if (deck >= account.decks.size()) {
      refuse(SERVER_ERROR::WRONG_DECK_INDEX);
      return;
    }
    List<int>& cards = account.decks[deck].cards;
    if (index >= cards.size() || !account.FindCard(request.CardIndex())) {
      refuse(SERVER_ERROR::WRONG_CARD_SLOT);
      return;
    }
    List<int> changed = cards;
    std::ranges::replace(changed, request.CardIndex(), changed[index]);
    changed[index] = request.CardIndex();
    if (std::ranges::none_of(changed, IsCharacter)) {  // a deck without characters can't fight
      refuse(SERVER_ERROR::WRONG_CARD_SLOT);
      return;
    }
    cards = changed;
    session.Send<S2C_User_Deck_Update>(0, ToRecord(deck, account.decks[deck]));
    CountDeed(session, account, Deed::ChangeDeck);
  });
  server.On<C2S_User_Deck_Change>([](Session&, Account& account, const C2S_User_Deck_Change& request) {
    if (CanChoose(account, request.NDeckID(), account.decks.size())) account.deck = request.NDeckID();
  });
  server.On<C2S_User_Deck_Name_Update>([](Session&, Account& account, const C2S_User_Deck_Name_Update& request) {
    SetNameIfValid(account.decks[request.StDeckNameInfo()->NDeckID()].name, request.StDeckNameInfo()->SName());
  });
}

void AddMasteryHandlers(GameServer& server) {
  server.On<C2S_User_Mastery_LevelUP>([](Session& session, Account& account, const C2S_User_Mastery_LevelUP& request) {
    const size_t deck = request.NDeckID(), index = static_cast<size_t>(request.NID()) - 1;
    const auto refuse = [&] { session.Send<S2C_User_Mastery_LevelUP>(Failed, deck, nullptr, 0); };
    if (deck >= account.masteries.size() || index >= account.masteries[deck].levels.size()) {
      refuse();
      return;
    }
    MasteryDeck& changed = account.masteries[deck];
    const auto step = TBL::MASTERYDETAILDATA_TABLE::FindById(TBL::MasteryKey(request.NID(), changed.levels[index] + 1));
    if (!step || changed.points < step->MasteryPoint) {
      refuse();
      return;
    }
    changed.points -= step->MasteryPoint;
    const int level = ++changed.levels[index];
    session.Send<S2C_User_Mastery_LevelUP>(0, deck, Record<MasteryInfo>(request.NID(), level), changed.points);
    CountDeed(session, account, Deed::LevelMastery);
  });
  server.On<C2S_User_Mastery_Refresh>([](Session& session, Account& account, const C2S_User_Mastery_Refresh&) {
    const auto has_levels = [](const MasteryDeck& deck) { return deck.levels != List<int>(deck.levels.size(), 0); };
    if (std::ranges::none_of(account.masteries, has_levels)) {  // nothing to reset, so the player must not pay
      session.Refuse<S2C_User_Mastery_Refresh>(Failed);
      return;
    }
    const auto paid = Pay(
        account, {GameConstant("MasteryRefreshCostID")->IntValue, GameConstant("MasteryRefreshCostCount")->IntValue});
    if (!paid) {
      session.Refuse<S2C_User_Mastery_Refresh>(Failed);
      return;
    }
    const int points = account.Count(Id(UserItemType::MasteryPoint));  // includes the points that were spent
    for (MasteryDeck& deck : account.masteries) {
      deck.points = points;
      std::ranges::fill(deck.levels, 0);
    }
    session.Send<S2C_User_Mastery_Refresh>(0, points, ToRecords(*paid));
  });
  server.On<C2S_User_Mastery_DeckChange>([](Session&, Account& account, const C2S_User_Mastery_DeckChange& request) {
    if (CanChoose(account, request.NDeckID(), account.masteries.size())) account.mastery_deck = request.NDeckID();
  });
  server.On<C2S_User_Mastery_Name_Update>([](Session&, Account& account, const C2S_User_Mastery_Name_Update& request) {
    SetNameIfValid(
        account.masteries[request.StMasteryNameInfo()->NDeckID()].name, request.StMasteryNameInfo()->SName());
  });
}

void AddAvatarAndEmoticonHandlers(GameServer& server) {
  server.On<C2S_User_Avatar_Change>([](Session& session, Account& account, const C2S_User_Avatar_Change& request) {
    const bool is_owned = std::ranges::count(account.avatars, request.NCardID());
    if (is_owned) account.avatar = request.NCardID();
    session.Send<S2C_User_Avatar_Change>(is_owned ? 0 : Failed, account.avatar);
  });
  server.On<C2S_User_Emoticon_SetUse>([](Session& session, Account& account, const C2S_User_Emoticon_SetUse& request) {
    const auto source = std::ranges::find(account.emoticons, request.NSourceID(), &Emoticon::id);
    const auto target = std::ranges::find(account.emoticons, request.NTargetID(), &Emoticon::id);
    if (source == account.emoticons.end() || target == account.emoticons.end()) {
      session.Refuse<S2C_User_Emoticon_SetUse>(Failed);
      return;
    }
    std::swap(source->slot, target->slot);
    session.Send<S2C_User_Emoticon_SetUse>(0, ToRecord(*source), ToRecord(*target));
  });
}

}  // namespace

void AddCollectionHandlers(GameServer& server) {
  AddCardHandlers(server);
  AddDeckHandlers(server);
  AddMasteryHandlers(server);
  AddAvatarAndEmoticonHandlers(server);
}

}  // namespace backend
