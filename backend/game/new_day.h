#pragma once
// What changes in an account with each new day.
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"

namespace backend {

// How many times a day a player can change the maze's theme, and how many more times by watching advertisements.
constexpr int DailyMazeChanges = 1, MaxExtraMazeChanges = 2;
int NextMazeTheme(int theme);

void BeginDay(Account& account, std::int64_t now);  // does nothing if the account has begun this day already

// Adds today's attendance rewards to the account. Returns the attendance boards, which the caller must send to the
// client. When the client shows the boards, it adds most of their rewards to its own copy of the account. This function
// puts the other rewards, such as single cards, into `separate_rewards`. The caller must send them with
// SendSeparateRewards after the boards.
std::vector<NetworkVeltrane::Record<NetworkVeltrane::AttenInfo>> GiveAttendanceRewards(
    Account& account, std::int64_t now, Reward& separate_rewards);
void SendSeparateRewards(Session& session, Reward separate_rewards);

// Sends the maze's theme of today, and how often the player can still change it.
void SendMazeState(Session& session, const Account& account);

// BeginDay for a player who is online. On a new day, also gives the attendance rewards, and sends what has changed.
void BeginDayOnline(GameServer& server, Session& session, Account& account);

}  // namespace backend
