#pragma once
// A participant of a battle, and the cards that the participant has in it.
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

  int uaid = 0;  // negative for a computer
  std::string name;
  int player_class = 1, level = 1, avatar = 0, trophies = 0;
  int ai = 0;  // row of EVENTMODEAIDATA; 0 for a person
  List<ZoneCard> deck;
  List<int> masteries, emoticons;  // rows of MASTERYDETAILDATA; ids of the emoticons that the player can show
  List<int> powers;                // rows of BUFFDATA that apply to all units of the participant
  BattleTeamType team{};
  BattleLocationType location{};
  int first_cell = 0, end_cell = 0;  // own part of the board; end_cell is one past its last cell

  int most_life = 0, life = 0;  // set when the battle is created
  int soul = 0, charges = 0;
  List<ZoneSlot> hand = List<ZoneSlot>(HandSlots);
  int shown_hand = 0;  // number of cards as the other player sees it, which doesn't change while cards are placed
  List<ZoneTrap> traps;
  List<ZoneCard> utilities;  // used in this round
  int more_cards = 0;        // percent; each 100 mean one more card per draw

  bool entered = false,          // has come in once, and paid the ticket
      expected = false,          // the first round waits for this player
      loads = false,             // the client is loading the battle
      present = false,           // the client has loaded the battle, and is connected
      finished = false;          // the result was sent; `news` and `progress` follow when the player leaves it
  engine::Action<> tell_result;  // sends the result again if the client was still loading
  List<NetworkVeltrane::Packet> news;
  std::function<List<NetworkVeltrane::Packet>()> progress;
  int patience = 0;                    // number of the current wait for the player; timers of earlier ones do nothing
  bool drew = false, cleared = false;  // the client has shown this round's cards; it has removed the units
  bool agrees = false;                 // the battle need not wait for this player
  double lag = 0;                      // highest latency one way while cards are placed, in seconds

  // The player has signed in, but not entered the battle since then, and gets none of its messages.
  bool elsewhere = true;
  int counted_rounds = 0;  // won rounds that were added to the account already

  int rounds_won = 0, perfect = 0, used_cards = 0, gold = 0;
  std::map<Deed, int> deeds;
  std::set<int> classes;  // rows of CARDCLASSDATA: classes of the units that fought

  float Mastery(E_MASTERYTYPE type) const;
  int MasteryPoints(E_MASTERYTYPE type) const { return static_cast<int>(Mastery(type)); }
  int CardsInHand() const;
  bool IsComputer() const { return uaid < 0; }
  bool HasLeft() const { return finished && !present && !loads; }
  bool IsRunByServer() const { return IsComputer() || finished; }
};

ZonePlayer PlayerOf(const Account& account);
ZonePlayer ComputerOf(const TBL::EVENTMODEAIDATA& challenger);
// The challenger whose trophies are closest to those of `other`, but with the class of `other`.
ZonePlayer ComputerFor(const ZonePlayer& other);

Record<NetworkVeltrane::BattleZoneUserInfo> ToRecord(const ZonePlayer& player);
Record<NetworkVeltrane::CardInfo> ToRecord(const ZoneCard& card);
Record<NetworkVeltrane::BattleCardInfo> ToRecord(const ZoneSlot& slot);

}  // namespace backend
