#pragma once
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace backend {

// Adds the results of a battle to the account of `player`: rewards, trophies, progress in quests and events, and an
// entry in the battle history. Returns the winnings, which the client shows after the battle.
Winnings CreditBattle(
    Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now);

}  // namespace backend
