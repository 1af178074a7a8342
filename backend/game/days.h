#pragma once
// What comes back or begins with each day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

constexpr int MostMazeCharges = 2, MazeChangesOfDay = 1;
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // if it has not begun for the player yet

// Gives today's rewards. The client adds them to its account when it shows them, so they are sent beside totals that
// lack them. Cards, and what came in place of a surplus, it doesn't add: these go to `untold`, for TellRest.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> Attend(
    Account& account, std::int64_t now, Reward& untold);
void TellRest(Session& session, Reward untold);

void TellMaze(Session& session, const Account& account);  // that the day has changed

// For a player who stays over midnight.
void TellOfNewDay(GameServer& server, Session& session, Account& account);

}  // namespace backend
