#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/zone_player.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"

class BattleReferee;

namespace backend {

// A unit of a fight, as it entered and as the events so far have left it.
struct ZoneUnit {
  int uaid = 0;  // of a monster 0
  int id = 0;
  BattleTeamType team{};
  ZoneSlot slot;
  int start = 0, most_hp = 0, most_sp = 0;
  List<int> buffs;              // BUFFDATA
  List<int> powers, masteries;  // its owner's; the former are among its buffs, too

  int cell = 0, hp = 0, shield = 0, sp = 0;
  int most_shield = 0;  // since it had none, by which its bar is drawn
  bool alive = true;
  int attacker = 0;  // whose hit was the last

  void SetShield(int points) { shield = points, most_shield = points > 0 ? std::max(most_shield, points) : 0; }
};

// With the values of its card's rows, and its owner's masteries and powers.
ZoneUnit UnitOf(const ZonePlayer& owner, int cell, const ZoneSlot& slot);
ZoneUnit MonsterOf(int cell, const ZoneCard& card);

// The monsters of a row of BATTLEROUNDDATA, each in the first of its rows that has room, from the middle outwards.
List<int> FromMiddle(int columns);  // the middle one, and then those beside it
List<ZoneUnit> PlaceMonsters(int round_data, int columns, List<int> (*rows)(const ZoneCard& monster));

Record<NetworkVeltrane::CharacterInfo> ToRecord(const ZoneUnit& unit);

// Puts them before the referee, and notes what their cards, masteries and powers make of them.
BattleReferee& Prepare(List<ZoneUnit>& units, int map, bool blue_first);

// A round's fight. It is decided at once, and told as time goes by.
class ZoneFight {
 public:
  // Whoever acts first wins a little more often, so the sides take turns.
  ZoneFight(List<ZoneUnit> units, const List<ZonePlayer>& trappers, int map, bool blue_first);

  List<ZoneUnit> units;
  BattleResultType result() const { return result_; }
  float seconds() const { return seconds_; }

  // The next event: its second, or nothing behind the last one.
  std::optional<float> next() const;
  // Brings the units up to it. Who has fallen by it is `fallen`, or null.
  NetworkVeltrane::Packet Tell(const ZoneUnit*& fallen);

  int Living(BattleTeamType team) const;
  ZoneUnit* Find(int id);

 private:
  void Follow(const NetworkVeltrane::Packet& event);

  BattleResultType result_{};
  float seconds_ = 0;
  List<NetworkVeltrane::Packet> events_;
  size_t told_ = 0;
};

}  // namespace backend
