#pragma once
// Rules that the game server applies, and that clients also need, to show what a player can do.
#include <algorithm>
#include <cstdint>

// ---- battles ----

constexpr int MaxUnitCount = 5;  // units that a player can place
// In co-op, a player can place one unit in rounds 1 to 3, two units in rounds 4 to 6, and so on, up to MaxUnitCount.
constexpr int CoopUnitLimit(int round) { return std::min((std::max(round, 1) - 1) / 3 + 1, MaxUnitCount); }
// A won round is perfect if MaxUnitCount of the player's units are still alive.
constexpr bool IsPerfectWin(int living_unit_count) { return living_unit_count >= MaxUnitCount; }

// ---- the account ----

constexpr int MinTrophiesForRank = 4200;        // profiles only show a rank to players with this number of trophies
constexpr int MaxSecondsLeftForAdvert = 1800;   // an advert opens a card pack if it would be unlocked within this time
constexpr int CodeEntryPeriod = 7 * 24 * 3600;  // seconds in which new players can enter the code of their inviter
constexpr int MaxSeasonGold = 25000;            // gold that a player can get from the gold box in one season
// The gold that the player can take from the gold box now. `taken_gold` is the gold of this season.
constexpr int GoldInSeasonBox(int points, int taken_gold) {
  constexpr int GoldPerPoint = 25;
  const int gold_left = std::max(MaxSeasonGold - std::max(taken_gold, 0), 0);
  return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{points} * GoldPerPoint, 0, gold_left));
}
