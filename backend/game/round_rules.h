#pragma once
#include "protocol/enums.h"

namespace backend {

// The rules of a round: its length, and what players win and lose in it.
struct RoundRules {
  bool is_hard = false;  // in a hard round, the winner's charges add to the damage
  float setup_time = 0;  // seconds to place cards
  int life_damage = 0;   // life that the loser loses
  // What the loser loses in addition, for each living unit and each charge of the winner: life, or for the boss of a
  // maze, a fraction of its health.
  float damage_per_unit = 0, damage_per_charge = 0;
  int soul_at_start = 0;  // soul points that each player gets when the round begins
  // Soul points for a discarded card, for the death of the player's own unit, and for a killed monster.
  int soul_per_card = 0, soul_per_unit = 0, soul_per_monster = 0;
  float boss_damage_rate = 0;  // fraction of its health that the boss of a maze loses in a won round
};
RoundRules RulesOf(BattleZoneType type, int round);

// Players collect soul points in cells. SoulCellSize returns how many points fill a cell.
constexpr int MaxSoulCells = 5;
int SoulCellSize(BattleZoneType type);

}  // namespace backend
