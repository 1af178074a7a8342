#pragma once
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace backend {

// Adds the battle's outcome to the account: goods, trophies, quest progress, event modes and the battle history.
Winnings CreditBattle(
    Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now);

}  // namespace backend
