#pragma once
#include "backend/game/battle_zone.h"
#include "backend/game/event_modes.h"

namespace backend {

// Credits the account with what the battle brought: goods, trophies, what quests count, its place in the history and in
// event modes.
Winnings CreditBattle(
    Account& account, BattleZone& zone, const ZonePlayer& player, const Events& events, std::int64_t now);

}  // namespace backend
