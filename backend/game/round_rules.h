#pragma once
#include "protocol/enums.h"

namespace backend {

// The rules of a round. Players get soul points, and buy cards and soul charges with them. In a hard round, each soul
// charge of the winner increases the damage to the loser.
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
  float boss_damage_rate = 0;       // in mazes: fraction of the boss's health that is lost when the player wins
};
RoundRules RulesOf(BattleZoneType type, int round);

// Clients show soul points in a gauge with MaxSoulCells cells. SoulPointsPerGaugeCell returns how many soul points fill
// one cell. This number is also the price of a card, and of a soul charge.
constexpr int MaxSoulCells = 5;
int SoulPointsPerGaugeCell(BattleZoneType type);

}  // namespace backend
