#pragma once
// What is renewed every day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

constexpr int MostMazeCharges = 2, MazeChangesOfDay = 1;
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // does nothing if the account has begun this day already

// Gives today's attendance rewards. The client adds them to its totals when it shows them, so the totals sent with them
// must not include them. It doesn't add a reward that is a card itself, nor what the account got instead of a surplus:
// `untold` gets these, for TellRest.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> Attend(
    Account& account, std::int64_t now, Reward& untold);
void TellRest(Session& session, Reward untold);

void TellMaze(Session& session, const Account& account);  // the new day's theme, and the changes of it that are left

// For a player who is online at midnight.
void TellOfNewDay(GameServer& server, Session& session, Account& account);

}  // namespace backend
