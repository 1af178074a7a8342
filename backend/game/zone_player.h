#pragma once
// The players in a battle, and their cards. A player is a person, or a computer: an opponent or co-op partner that the
// server controls.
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

// What a player got in a battle.
struct Winnings {
  List<Item> items;        // the items that the client shows with the battle's result
  List<Item> bonus_items;  // extra items for a duel during a bonus event; the client shows them separately
  std::vector<Record<NetworkVeltrane::QuestInfo>> quests;  // those in which the player has made progress
  List<NetworkVeltrane::Packet> later_messages;            // sent when the player closes the result
  // Returns messages about the player's progress, for example in quests. Call this function just before you send the
  // messages, since the progress can change after the battle.
  std::function<List<NetworkVeltrane::Packet>()> build_progress_messages;
  int best_coop_round = 0;           // for co-op: the most rounds that the player has ever won in one battle
  int exchangeable_coop_rounds = 0;  // for co-op: all won rounds that the player has not exchanged for a reward yet
};

struct ZonePlayer {
  static constexpr size_t HandSlots = 10;
  static constexpr int BaseLife = 1000;

  int uaid = 0;  // id of the player's account; negative for a computer
  std::string name;
  int player_class = 1, level = 1, avatar = 0, trophies = 0;
  int computer_id = 0;  // the computer's id in EVENTMODEAIDATA; 0 for a person
  List<ZoneCard> deck;
  List<int> masteries;  // ids in MASTERYDETAILDATA
  List<int> emoticons;  // ids of the emoticons that the player can show
  List<int> powers;     // ids in BUFFDATA: lasting effects on all units of the player
  BattleTeamType team{};
  BattleLocationType location{};
  int first_cell = 0, end_cell = 0;  // the player's part of the board; end_cell is one past its last cell

  int max_life = 0, life = 0;  // set when the battle is created
  int soul_points = 0;
  // Soul charges, which players buy with soul points. In some rounds, the winner's charges are spent to increase the
  // damage to the loser (see RoundRules::is_hard).
  int charges = 0;
  List<ZoneSlot> hand = List<ZoneSlot>(HandSlots);
  // How many cards the other player sees in this player's hand. Only updated when a round or a fight begins.
  int shown_card_count = 0;
  List<ZoneTrap> traps;
  List<ZoneCard> used_utilities;  // utility cards that the player has used in this round
  int extra_card_percent = 0;     // average number of additional cards that the player draws in a round, times 100

  bool has_entered = false;  // the player has entered the battle and paid its ticket, so returning is free
  enum class Place {
    Away,     // the player has left the battle, or has lost the connection
    Lobby,    // the player is signed in, but has not entered the battle since signing in
    Loading,  // the client is loading the battle
    Battle    // the client has loaded the battle, and is connected
  } place = Place::Lobby;
  bool is_ready = false;               // the next step of the battle, such as the fight, needn't wait for this player
  bool has_shown_drawn_cards = false;  // the client has shown the cards that were drawn for this round
  bool has_cleared_board = false;      // the client has removed the units after the fight
  double lag = 0;                      // highest delay of the client's messages while cards are placed, in seconds
  // The client has not shown the drawn cards in time, and has sent nothing since. For example, the phone may be locked.
  bool is_silent = false;

  // The battle is over for the player, who has got `winnings`. In co-op, the battle can go on without the player.
  bool is_out = false;
  Winnings winnings;

  int rounds_won = 0;
  int credited_rounds = 0;      // how many of rounds_won are already added to the account; only used in co-op
  int perfect_round_count = 0;  // rounds won with five living units
  int used_card_count = 0, gold = 0;
  std::map<Deed, int> deeds;
  std::set<int> used_card_classes;  // classes of all units that the player has sent into fights: CARDCLASSDATA ids

  float MasteryValue(E_MASTERYTYPE type) const;
  int MasteryValueAsInt(E_MASTERYTYPE type) const { return static_cast<int>(MasteryValue(type)); }
  int CountCardsInHand() const;
  bool IsComputer() const { return uaid < 0; }
  bool IsPlaying() const { return place == Place::Battle && !is_out; }
  bool HasLeftForGood() const { return is_out && place != Place::Battle && place != Place::Loading; }
  // Whether the server plays for this player: for a computer, or for a person who has given up in co-op. Such a person
  // is out, although the battle goes on.
  bool IsRunByServer() const { return IsComputer() || is_out; }
};

ZonePlayer PlayerOf(const Account& account);
ZonePlayer ComputerOf(const TBL::EVENTMODEAIDATA& row);
// Returns the computer in EVENTMODEAIDATA whose number of trophies is nearest to the player's. If several are equally
// near, takes the one that the player has not met for the longest time. `past_battles` are the player's battles, the
// newest first. The computer's class is replaced by the player's class.
ZonePlayer ComputerSimilarTo(const ZonePlayer& player, const List<PastBattle>& past_battles);

Record<NetworkVeltrane::BattleZoneUserInfo> ToRecord(const ZonePlayer& player);
Record<NetworkVeltrane::CardInfo> ToRecord(const ZoneCard& card);
Record<NetworkVeltrane::BattleCardInfo> ToRecord(const ZoneSlot& slot);

}  // namespace backend
