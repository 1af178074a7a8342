#pragma once
#include "protocol/enums.h"

namespace backend {

// What a round costs and brings in this kind of battle.
struct RoundRules {
  bool hard = false;     // charges count
  float setup_time = 0;  // seconds
  int life_damage = 0;   // of who loses it, and more for each of the other's units and charges
  float damage_per_unit = 0, damage_per_soul = 0;
  int soul = 0;  // points that it begins with
  int soul_per_card = 0, soul_per_unit = 0, soul_per_monster = 0;
  float boss_damage = 0;  // part of a boss's health
};
RoundRules RulesOf(BattleZoneType type, int round);

// Soul points are kept in cells, five at most.
constexpr int SoulCells = 5;
int SoulCell(BattleZoneType type);

}  // namespace backend
