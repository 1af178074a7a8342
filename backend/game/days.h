#pragma once
// What comes back or begins with each day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

constexpr int MostMazeCharges = 2, MazeChangesOfDay = 1;
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // if it has not begun for the player yet

// Today's rewards, which the client credits when it shows them: behind the account's totals, not among them. Cards, and
// what came in place of something, it does not: they are told once more.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> Attend(
    Account& account, std::int64_t now, Reward& untold);
void TellRest(Session& session, Reward untold);

void TellMaze(Session& session, const Account& account);  // that the day has changed

// For a player who stays over midnight.
void TellOfNewDay(GameServer& server, Session& session, Account& account);

}  // namespace backend
