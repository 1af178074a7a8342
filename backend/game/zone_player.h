#pragma once
// Who takes part in a battle, and the cards that he has in it.
#include <map>

#include "backend/game/deeds.h"
#include "backend/game/records.h"
#include "protocol/battle_card_generated.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/enums.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"

namespace backend {

struct ZoneCard {
  int id = 0, grade = 0, level = 0;  // id 0 for none
};

struct ZoneSlot {
  ZoneCard card;
  List<ZoneCard> supports;
};

struct ZoneTrap {
  int id = 0;
  ZoneCard card;
  int cell = 0;
};

struct ZonePlayer {
  static constexpr size_t HandSlots = 10;
  static constexpr int Life = 1000;

  int uaid = 0;  // of a computer below 0
  std::string name;
  int player_class = 1, level = 1, avatar = 0, trophies = 0;
  int ai = 0;  // EVENTMODEAIDATA; 0 for a person
  List<ZoneCard> deck;
  List<int> masteries, emoticons;  // MASTERYDETAILDATA; those that may be shown
  List<int> powers;                // BUFFDATA, of each of its units
  BattleTeamType team{};
  BattleLocationType location{};
  int first_cell = 0, end_cell = 0;  // of its own part of the board

  int most_life = 0, life = 0;  // from the battle's beginning on
  int soul = 0, charges = 0;
  List<ZoneSlot> hand = List<ZoneSlot>(HandSlots);
  int shown_hand = 0;  // its cards as the other knows: he doesn't see what becomes of them while they are placed
  List<ZoneTrap> traps;
  List<ZoneCard> utilities;  // used in this round
  int more_cards = 0;        // percent, of each draw

  // A person is expected until his battle has loaded, and present from then on while his connection stands. He has
  // finished when he was sent his result; `news` and `progress` follow when he leaves it.
  bool entered = false, expected = false, loads = false, present = false, finished = false;
  engine::Action<> tell_result;  // again, to who was still loading
  List<NetworkVeltrane::Packet> news;
  std::function<List<NetworkVeltrane::Packet>()> progress;
  int patience = 0;  // counts the waits for him, so that what was planned for an earlier one does nothing
  bool drew = false, cleared = false;  // this round's cards were shown; its units are gone
  bool agrees = false;                 // the battle may go on
  double lag = 0;                      // seconds one way, at most, while cards are placed

  // Signed in, but not here: of what happens he hears nothing, unless he comes.
  bool elsewhere = true;
  int counted_rounds = 0;  // in his account, of those that he has won

  int rounds_won = 0, perfect = 0, used_cards = 0, gold = 0;
  std::map<Deed, int> deeds;
  std::set<int> classes;  // CARDCLASSDATA, of those who fought

  float Mastery(E_MASTERYTYPE type) const;
  int MasteryPoints(E_MASTERYTYPE type) const { return static_cast<int>(Mastery(type)); }
  int CardsInHand() const;
  bool IsComputer() const { return uaid < 0; }
  bool HasLeft() const { return finished && !present && !loads; }
  bool IsRunByServer() const { return IsComputer() || finished; }
};

ZonePlayer PlayerOf(const Account& account);
ZonePlayer ComputerOf(const TBL::EVENTMODEAIDATA& challenger);
// The challenger whose trophies are nearest, in the class of the one who meets it.
ZonePlayer ComputerFor(const ZonePlayer& other);

Record<NetworkVeltrane::BattleZoneUserInfo> ToRecord(const ZonePlayer& player);
Record<NetworkVeltrane::CardInfo> ToRecord(const ZoneCard& card);
Record<NetworkVeltrane::BattleCardInfo> ToRecord(const ZoneSlot& slot);

}  // namespace backend
