#pragma once
#include "protocol/enums.h"

namespace backend {

// The rules of a round. Players collect soul points, with which they can buy cards and soul charges. In some rounds,
// called hard rounds, the soul charges of the winner increase the damage to the loser.
struct RoundRules {
  bool is_hard = false;
  float setup_time = 0;  // seconds to place cards
  int life_damage = 0;   // life that the loser of a round loses; not used in co-op, where a lost round costs all life
  // The next two members are the additional damage that the winner of a round deals. In a duel, they are points of the
  // opponent's life. In a maze, they are fractions of the boss's health. In co-op, they are not used.
  float damage_per_unit = 0;        // for each unit of the winner that has survived
  float damage_per_charge = 0;      // for each soul charge of the winner; only in a hard round
  int soul_at_start = 0;            // soul points that each player gets when the round begins
  int soul_per_discarded_card = 0;  // soul points for each card that the player discards, multiplied by its grade
  int soul_per_lost_unit = 0;       // soul points for each of the player's own units that dies
  int soul_per_monster = 0;         // soul points for each monster that the player kills
  float boss_damage_rate = 0;       // fraction of its health that the boss of a maze loses in a won round
};
RoundRules RulesOf(BattleZoneType type, int round);

// Clients show soul points in a gauge with five cells. SoulPointsPerGaugeCell returns how many points fill a cell. This
// is also the price of a card or a charge.
constexpr int MaxSoulCells = 5;
int SoulPointsPerGaugeCell(BattleZoneType type);

}  // namespace backend
