#pragma once
#include "protocol/enums.h"

namespace backend {

// The rules of a round: its length, and what players win and lose in it.
struct RoundRules {
  bool hard = false;                               // a hard round, in which the winner's charges add to the damage
  float setup_time = 0;                            // seconds to place cards
  int life_damage = 0;                             // life that the loser loses
  float damage_per_unit = 0, damage_per_soul = 0;  // additional loss for each living unit and charge of the winner
  int soul = 0;                                    // soul points that each player gets at the start
  // Soul points for a discarded card, for the death of the player's own unit, and for a killed monster.
  int soul_per_card = 0, soul_per_unit = 0, soul_per_monster = 0;
  float boss_damage = 0;  // fraction of the boss's health that a won round takes
};
RoundRules RulesOf(BattleZoneType type, int round);

// Players collect soul points in cells, at most five. SoulCellSize returns how many points fill a cell.
constexpr int MaxSoulCells = 5;
int SoulCellSize(BattleZoneType type);

}  // namespace backend
