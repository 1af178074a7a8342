// The maze's theme, the reward for co-op rounds, and events.
#include "backend/game/days.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "protocol/event_mode_generated.h"
#include "tables/mode_tables.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int Refused = 1;

void AddModeHandlers(GameServer& server) {
  server.On<C2S_User_MazeTheme_Change>([](Session& session, Account& account, const C2S_User_MazeTheme_Change&) {
    const bool allowed = account.maze_changes > 0;
    if (allowed) {
      --account.maze_changes;
      account.maze_theme = NextMazeTheme(account.maze_theme);
    }
    session.Send<S2C_User_MazeTheme_Change>(allowed ? 0 : Refused, account.maze_theme, account.maze_changes, 0);
  });
  server.On<C2S_User_MazeTheme_CountCharge>(
      [](Session& session, Account& account, const C2S_User_MazeTheme_CountCharge&) {
    const bool allowed = account.maze_charges > 0;
    if (allowed) --account.maze_charges, ++account.maze_changes;
    session.Send<S2C_User_MazeTheme_CountCharge>(
        allowed ? 0 : Refused, account.maze_changes, MostMazeCharges, account.maze_charges);
  });

  // Until there are battles, nobody has won what these give.
  server.On<C2S_User_Coop_Reward_Update>([](Session& session, Account&, const C2S_User_Coop_Reward_Update&) {
    session.Send<S2C_User_Coop_Reward_Update>(Refused, 0, nullptr, nullptr, nullptr);
  });
  server.On<C2S_User_AIEventMode_GetReward>([](Session& session, Account&, const C2S_User_AIEventMode_GetReward&) {
    session.Send<S2C_User_AIEventMode_GetReward>(Refused, nullptr, nullptr, nullptr, nullptr, nullptr);
  });
  server.On<C2S_User_DeathMatchRanking_Load>(
      [](Session& session, Account&, const C2S_User_DeathMatchRanking_Load& request) {
    if (request.BEnter()) session.Send<S2C_User_DeathMatchRanking_Load>(nullptr);
  });
}

}  // namespace backend
