#pragma once
// What changes in an account with each new day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

constexpr int MaxMazeCharges = 2, DailyMazeChanges = 1;  // see Account::maze_charges and maze_changes
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // does nothing if the account has begun this day already

// Adds today's attendance rewards to the account, and returns the attendance boards with these rewards. The client adds
// the rewards to its own totals when it shows a board, so the totals that are sent with the boards must be those from
// before this call. The client does not add single cards, nor what the player gets in place of a surplus reward. These
// are put into `uncounted`, which must be passed to SendUncounted after the boards were sent.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> GiveAttendanceRewards(
    Account& account, std::int64_t now, Reward& uncounted);
void SendUncounted(Session& session, Reward uncounted);

void SendMazeState(Session& session, const Account& account);  // today's theme, and how often the player can change it

// Begins a new day for a player who is online, and sends what has changed.
void BeginDayOnline(GameServer& server, Session& session, Account& account);

}  // namespace backend
