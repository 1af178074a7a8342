#pragma once
// The players in a battle, who may be people or computers, and their cards.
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
  int id = 0, grade = 0, level = 0;  // id 0 for no card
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
  List<int> masteries;  // rows of MASTERYDETAILDATA
  List<int> emoticons;  // ids of the emoticons that the player can show
  List<int> powers;     // rows of BUFFDATA that apply to all units of the player
  BattleTeamType team{};
  BattleLocationType location{};
  int first_cell = 0, end_cell = 0;  // the player's part of the board; end_cell is one past its last cell

  int max_life = 0, life = 0;  // set when the battle is created
  int soul = 0;                // soul points
  int charges = 0;             // cells of soul points that were spent to strengthen the next hard round
  List<ZoneSlot> hand = List<ZoneSlot>(HandSlots);
  int shown_hand = 0;  // number of cards as the other player sees it, which doesn't change while cards are placed
  List<ZoneTrap> traps;
  List<ZoneCard> utilities;    // used in this round
  int extra_card_percent = 0;  // 100 for one more card per draw

  bool entered = false,          // has entered the battle once, and paid the ticket
      expected = false,          // the first round waits for this player
      is_loading = false,        // the client is loading the battle
      present = false,           // the client has loaded the battle, and is connected
      finished = false;          // the result was sent; the messages below are sent when the player leaves it
  engine::Action<> send_result;  // sends the result again if the client was still loading
  List<NetworkVeltrane::Packet> later_messages;
  std::function<List<NetworkVeltrane::Packet>()> progress_messages;  // see Winnings
  int wait_number = 0;         // number of the current wait for the player; timers of earlier ones do nothing
  bool draw_shown = false;     // the client has shown the cards that were drawn for this round
  bool board_cleared = false;  // the client has removed the units after the fight
  bool is_ready = false;       // the battle need not wait for this player
  double lag = 0;              // seconds that a message of the client takes, at most, while cards are placed

  bool elsewhere = true;   // the player is signed in, but has not entered the battle since then
  int counted_rounds = 0;  // won co-op rounds that were added to the account already

  int rounds_won = 0;
  int perfect = 0;  // rounds won with a full team alive
  int used_cards = 0, gold = 0;
  std::map<Deed, int> deeds;
  std::set<int> classes;  // rows of CARDCLASSDATA: classes of the units that fought

  float Mastery(E_MASTERYTYPE type) const;
  int MasteryPoints(E_MASTERYTYPE type) const { return static_cast<int>(Mastery(type)); }
  int CardsInHand() const;
  bool IsComputer() const { return uaid < 0; }
  bool HasLeft() const { return finished && !present && !is_loading; }
  bool IsRunByServer() const { return IsComputer() || finished; }
};

ZonePlayer PlayerOf(const Account& account);
ZonePlayer ComputerOf(const TBL::EVENTMODEAIDATA& challenger);
// A computer as opponent or partner for the player: the challenger with the most similar number of trophies, but with
// the player's class.
ZonePlayer ComputerFor(const ZonePlayer& player);

Record<NetworkVeltrane::BattleZoneUserInfo> ToRecord(const ZonePlayer& player);
Record<NetworkVeltrane::CardInfo> ToRecord(const ZoneCard& card);
Record<NetworkVeltrane::BattleCardInfo> ToRecord(const ZoneSlot& slot);

}  // namespace backend
