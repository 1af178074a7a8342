#pragma once
#include <algorithm>
#include <optional>

#include "backend/game/zone_player.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"

class BattleReferee;

namespace backend {

struct ZoneUnit {
  int uaid = 0;  // account id of the unit's owner; negative for a computer player, 0 for a monster
  int id = 0;
  BattleTeamType team{};
  ZoneSlot slot;
  int start_cell = 0, max_hp = 0, max_sp = 0;
  List<int> buffs;  // ids in BUFFDATA of all present buffs
  // Copied from the unit's owner. `powers` contains BUFFDATA ids, which are also in `buffs`. `masteries` contains
  // MASTERYDETAILDATA ids.
  List<int> powers, masteries;

  // The unit's present state. During a ZoneFight, TakeNextEvent updates it with each event.
  int cell = 0, hp = 0, shield = 0, sp = 0;
  int max_shield = 0;  // highest value since the shield was 0; clients draw the shield's bar relative to this value
  bool alive = true;
  // Id of the last unit that hit this one, or 0. Damage from buffs and traps doesn't change it.
  int last_attacker = 0;

  void SetShield(int points) {
    shield = points;
    max_shield = points > 0 ? std::max(max_shield, points) : 0;
  }
};

// Returns a unit with the basic values of its card. PrepareReferee later adds the effects of its owner's masteries and
// powers.
ZoneUnit UnitOf(const ZonePlayer& owner, int cell, const ZoneSlot& slot);
ZoneUnit MonsterOf(int cell, const ZoneCard& card);

List<int> ColumnsFromMiddle(int columns);  // from the middle outwards; for 5 columns: 2, 1, 3, 0, 4
// Places the monsters of a round on the board. `round_id` is a BATTLEROUNDDATA id. `rows_for` returns the rows of the
// board where a monster may stand, the best first.
List<ZoneUnit> PlaceMonsters(int round_id, int columns, List<int> (*rows_for)(const ZoneCard& monster));

Record<NetworkVeltrane::CharacterInfo> ToRecord(const ZoneUnit& unit);

// Prepares BattleReferee, which calculates fights, for a fight of these units. Support cards, masteries and buffs can
// change the health, shield and skill points of the players' units, so this function also updates these values in
// `units`. `board_layout` is a BATTLEMAPCOMMONDATA id.
BattleReferee& PrepareReferee(List<ZoneUnit>& units, int board_layout, bool is_blue_first);

// The fight of a round. The constructor calculates the whole fight. The caller then calls TakeNextEvent for each event,
// at the time that next_time() returns.
class ZoneFight {
 public:
  // `is_blue_first` should alternate between rounds, since the team that acts first wins slightly more often.
  ZoneFight(List<ZoneUnit> units, const List<ZonePlayer>& players, int board_layout, bool is_blue_first);

  List<ZoneUnit> units;
  BattleResultType result() const { return result_; }
  float seconds() const { return seconds_; }  // duration of the whole fight

  // Seconds from the start of the fight to the next event, or nothing after the last event.
  std::optional<float> next_time() const;
  // Returns the next event, and applies it to `units`. Sets `fallen` to the unit that dies in this event, or to null.
  NetworkVeltrane::Packet TakeNextEvent(const ZoneUnit*& fallen);

  int CountLiving(BattleTeamType team) const;
  ZoneUnit* Find(int id);

 private:
  void Apply(const NetworkVeltrane::Packet& event);

  BattleResultType result_{};
  float seconds_ = 0;
  List<NetworkVeltrane::Packet> events_;
  size_t next_event_ = 0;
};

}  // namespace backend
