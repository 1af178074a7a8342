// Requests about the maze's theme, the reward for co-op rounds, and events.
#include <algorithm>

#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/handlers.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_day.h"
#include "backend/game/rewards.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int Refused = 1;

void AddModeHandlers(GameServer& server) {
  server.On<C2S_User_MazeTheme_Change>(
      [&server](Session& session, Account& account, const C2S_User_MazeTheme_Change& request) {
    // After midnight, the client may still show yesterday's theme, or the account may not have been updated for the new
    // day yet. In both cases, the request is refused.
    const bool is_from_today = request.NThemeID() == account.maze_theme && Day(account.last_day) == Day(server.Now());
    const bool is_allowed = is_from_today && account.maze_changes_left > 0;
    if (is_allowed) {
      --account.maze_changes_left;
      account.maze_theme = NextMazeTheme(account.maze_theme);
    }
    session.Send<S2C_User_MazeTheme_Change>(is_allowed ? 0 : Refused, account.maze_theme, account.maze_changes_left, 0);
  });
  // The player has watched an advertisement to get one more change of the maze's theme.
  server.On<C2S_User_MazeTheme_CountCharge>(
      [](Session& session, Account& account, const C2S_User_MazeTheme_CountCharge&) {
    int &changes_left = account.maze_changes_left, &extra_changes_left = account.extra_maze_changes_left;
    const bool is_allowed = extra_changes_left > 0;
    if (is_allowed) {
      --extra_changes_left;
      ++changes_left;
    }
    session.Send<S2C_User_MazeTheme_CountCharge>(
        is_allowed ? 0 : Refused, changes_left, MaxExtraMazeChanges, extra_changes_left);
  });

  // Exchanges a number of won co-op rounds for a card pack, which is opened at once.
  server.On<C2S_User_Coop_Reward_Update>([](Session& session, Account& account, const C2S_User_Coop_Reward_Update&) {
    int& rounds = account.feats.exchangeable_coop_rounds;
    const int price = GameConstant("EnableRecvCoopRewardClearRound")->IntValue;
    if (rounds < price) {
      session.Send<S2C_User_Coop_Reward_Update>({.NResult = Refused, .NChangedClearCount = rounds});
      return;
    }
    rounds -= price;
    const OpenedPack opened = OpenPack(account, GameConstant("CoopClearRoundRewardID")->IntValue, account.player_class);
    session.Send<S2C_User_Coop_Reward_Update>({.NChangedClearCount = rounds,
        .StChangedItemInfoList = ToRecords(opened.items),
        .StChangedCardInfoList = ToRecords(opened.cards),
        .StCountOverInfoList = ToRecords(opened.surplus)});
  });

  server.On<C2S_User_AIEventMode_GetReward>(
      [&server](Session& session, Account& account, const C2S_User_AIEventMode_GetReward& request) {
    const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(request.NAIEventModeID());
    if (!level || FindNumber(account.feats.trials, level->EventAI_ID) != RewardWaits) {
      session.Refuse<S2C_User_AIEventMode_GetReward>(Refused);
      return;
    }
    FindOrAddNumber(account.feats.trials, level->EventAI_ID) = RewardTaken;
    const Reward reward = Give(account, {{level->EventAI_RewardID, level->EventAI_RewardAmount}}, server.Now());
    const Record<EventModeInfo> state(level->EventAI_ID, RewardTaken, account.player_class, level->EventAI_RewardID);
    session.Send<S2C_User_AIEventMode_GetReward>({.StEventModeInfo = state,
        .ChangedItemInfoList = ToRecords(reward.items),
        .ChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus),
        .StPostGetCardPackInfoList = ToRecords(reward.packs)});
    SendTicketsIfRewarded(session, account, reward);
  });

  server.On<C2S_User_DeathMatchRanking_Load>(
      [&server](Session& session, Account&, const C2S_User_DeathMatchRanking_Load& request) {
    if (!request.BEnter()) return;  // the client has closed the ranking
    constexpr size_t MaxShownPlayers = 50;
    const auto event = server.matchmaker->events.FindRunning(EventModeType::DeathMatchMode, server.Now());
    const auto count_wins_in_a_row = [&](const auto& account) {
      // After a season, an account's wins are deleted only when its player is in the lobby again. Until then, `settled`
      // is false, and these wins must not count.
      const bool is_current = event && account->standing.past_season.settled;
      return is_current ? FindNumber(account->feats.event_progress, event->EventModeID) : 0;
    };
    List<Shared<Account>> best = server.accounts.All();
    std::erase_if(best, [&](const auto& account) { return count_wins_in_a_row(account) == 0; });
    std::ranges::stable_sort(best, std::greater(), count_wins_in_a_row);
    if (best.size() > MaxShownPlayers) best.resize(MaxShownPlayers);
    RecordList<DeathMatchRankingInfo> rows;
    for (const auto& account : best)
      rows.push_back({.NRank = static_cast<int>(rows.size()) + 1,
          .NUAID = account->uaid,
          .NPreferCardID = account->favourite,
          .SNickname = account->nickname,
          .NWinCount = count_wins_in_a_row(account),
          .BOnline = server.SessionOf(*account) != nullptr});
    session.Send<S2C_User_DeathMatchRanking_Load>(rows);
  });
}

}  // namespace backend
