#pragma once
// What changes in an account with each new day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

constexpr int MaxMazeCharges = 2, DailyMazeChanges = 1;
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // does nothing if the account has begun this day already

// Gives today's attendance rewards, and returns the attendance boards. The client adds the rewards to its totals when
// it shows them, so the totals that are sent with them must not include them. But it adds neither cards that are a
// reward themselves nor replacements for surplus cards. These are put into `uncounted`, for SendUncounted.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> GiveAttendanceRewards(
    Account& account, std::int64_t now, Reward& uncounted);
void SendUncounted(Session& session, Reward uncounted);  // so that the client adds these, too

void SendMazeState(Session& session, const Account& account);  // today's theme, and how often the player can change it

// Begins a new day for a player who is online, and sends what has changed.
void BeginDayOnline(GameServer& server, Session& session, Account& account);

}  // namespace backend
