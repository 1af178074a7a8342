#pragma once
#include "protocol/enums.h"

namespace backend {

// What a round costs and gains the players.
struct RoundRules {
  bool hard = false;                               // charges count
  float setup_time = 0;                            // seconds
  int life_damage = 0;                             // life that the loser loses
  float damage_per_unit = 0, damage_per_soul = 0;  // additional loss for each living unit and charge of the winner
  int soul = 0;                                    // soul points that each player gets at the start
  int soul_per_card = 0, soul_per_unit = 0, soul_per_monster = 0;
  float boss_damage = 0;  // fraction of the boss's health that a won round takes
};
RoundRules RulesOf(BattleZoneType type, int round);

// Soul points are collected in cells, at most five. SoulCell returns how many points fill one.
constexpr int SoulCells = 5;
int SoulCell(BattleZoneType type);

}  // namespace backend
