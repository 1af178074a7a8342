#include "backend/game/new_day.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/invitations.h"
#include "backend/game/quests.h"
#include "backend/game/records.h"
#include "backend/game/shop.h"
#include "protocol/account_generated.h"
#include "protocol/collection_generated.h"
#include "protocol/event_mode_generated.h"
#include "protocol/quest_generated.h"
#include "protocol/shop_generated.h"
#include "tables/mode_tables.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {

int NextMazeTheme(int theme) {
  const auto& themes = TBL::MAZEROTATIONDATA_TABLE::RowsRef();
  const auto current = std::ranges::find(themes, theme, [](const auto& row) { return row->MazeThemeID; });
  return (current == themes.end() || current + 1 == themes.end() ? themes.at(0) : current[1])->MazeThemeID;
}

void BeginDay(Account& account, std::int64_t now) {
  if (Day(account.last_day) == Day(now)) return;
  if (account.last_day > now) {  // the server's clock was set back, so the stored times are too far ahead
    account.quests.next_renewal = account.shop.until = 0;
    for (CardPack& pack : account.packs) {
      if (pack.unpacking_start > now) {
        pack.ready_at -= pack.unpacking_start - now;
        pack.unpacking_start = now;
      }
      pack.earliest_start = std::min(pack.earliest_start, now);
    }
  }
  account.days_away = account.last_day ? static_cast<int>(Day(now) - Day(account.last_day)) : 0;
  account.last_day = now;
  account.packs_opened_by_ads = 0;
  if (account.days_away) account.maze_theme = NextMazeTheme(account.maze_theme);
  account.maze_changes_left = DailyMazeChanges;
  account.extra_maze_changes_left = MaxExtraMazeChanges;  // changes that the player can get by watching advertisements
  for (Ticket& ticket : account.tickets) {
    ticket.next_refill = StartOfNextDay(now);
    if (ticket.count >= ticket.daily_count) continue;
    ticket.count = ticket.daily_count;
    // `feats.spent_ticket` is the ticket that the player has spent on the current battle, and gets back if the server
    // restarts during the battle. The refill has already replaced this ticket, so the player must not get it back as
    // well.
    if (account.feats.spent_ticket == ticket.id) account.feats.spent_ticket = 0;
  }
  RenewQuests(account, now);
  RenewShop(account, now);
}

// ---- attendance ----

static bool HasAllRewards(const TBL::ATTENDANCEDATA& board, const Attendance& state) {
  return state.day + 1 >= static_cast<int>(board.AttenRewardID.size());
}

// Whether the player got the last reward of each FirstDaily board before today.
static bool HasFinishedFirstDailyBoards(const Account& account, std::int64_t now) {
  return std::ranges::all_of(TBL::ATTENDANCEDATA_TABLE::RowsRef(), [&](const auto& board) {
    if (board->AttenType != AttendanceCheckType::FirstDaily) return true;
    const auto state = std::ranges::find(account.attendance, board->AttenID, &Attendance::id);
    return state != account.attendance.end() && HasAllRewards(*board, *state) && Day(state->rewarded_at) != Day(now);
  });
}

// Whether the client shows this attendance board today. A board gives a reward on each day on which the player signs
// in. After the last reward, the daily board starts again on the next day, and the comeback board after the next long
// absence. All other boards disappear on the next day.
static bool IsRunning(
    const Account& account, const TBL::ATTENDANCEDATA& board, const Attendance& state, std::int64_t now) {
  if (board.AttenRewardID.empty()) return false;
  if (now < StartOfDay(board.EventStartDay) || now >= EndOfDay(board.EventEndDay)) return false;
  constexpr int LongAbsence = 14;  // days
  const bool has_all_rewards = HasAllRewards(board, state), was_rewarded_today = Day(state.rewarded_at) == Day(now);
  switch (board.AttenType) {
    case AttendanceCheckType::Daily: return HasFinishedFirstDailyBoards(account, now);
    case AttendanceCheckType::Comeback:  // begins after a long absence
      return (state.day >= 0 && !has_all_rewards) || was_rewarded_today || account.days_away >= LongAbsence;
    default: return !has_all_rewards || was_rewarded_today;
  }
}

std::vector<Record<AttenInfo>> GiveAttendanceRewards(Account& account, std::int64_t now, Reward& separate_rewards) {
  std::vector<Record<AttenInfo>> boards;
  for (const auto& board : TBL::ATTENDANCEDATA_TABLE::RowsRef()) {
    auto state = std::ranges::find(account.attendance, board->AttenID, &Attendance::id);
    if (state == account.attendance.end()) state = account.attendance.insert(state, Attendance{board->AttenID});
    if (!IsRunning(account, *board, *state, now)) continue;
    Reward reward;
    const bool gives_reward = Day(state->rewarded_at) != Day(now);
    if (gives_reward) {
      state->rewarded_at = now;
      state->day = (state->day + 1) % static_cast<int>(board->AttenRewardID.size());
      const int id = board->AttenRewardID[state->day];
      const auto row = TBL::ATTENDANCEREWARDDATA_TABLE::FindById(id);
      reward = Give(account, {{row->ItemID, row->ItemAmount}}, now);
      // Clients only read the `cards` and `surplus` of a board if its reward is a card pack. For all other rewards,
      // these lists are sent separately. So they are copied here, before Unpack adds the contents of card packs.
      separate_rewards.cards.insert(separate_rewards.cards.end(), reward.cards.begin(), reward.cards.end());
      separate_rewards.surplus.insert(separate_rewards.surplus.end(), reward.surplus.begin(), reward.surplus.end());
      reward.Unpack();  // adds the contents of card packs to reward.cards and reward.surplus
    }
    boards.push_back(Record<AttenInfo>({.NID = board->AttenID,
        .NRewardCursor = state->day,
        .NGetReward = gives_reward,
        .StChangedItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus)}));
  }
  account.days_away = 0;
  return boards;
}

void SendSeparateRewards(Session& session, Reward separate_rewards) {
  separate_rewards.Flatten();
  if (!separate_rewards.items.empty() || !separate_rewards.cards.empty())
    session.Send<S2C_User_Data_Changed>(
        0, ToRecords(separate_rewards.items), ToRecords(separate_rewards.cards), nullptr);
}

void SendMazeState(Session& session, const Account& account) {
  constexpr int IsNewDay = 1;  // 0 would mean that the player has changed the theme
  session.Send<S2C_User_MazeTheme_Change>(0, account.maze_theme, account.maze_changes_left, IsNewDay);
  session.Send<S2C_User_MazeTheme_CountCharge>(
      0, account.maze_changes_left, MaxExtraMazeChanges, account.extra_maze_changes_left);
}

void BeginDayOnline(GameServer& server, Session& session, Account& account) {
  const std::int64_t now = server.Now();
  if (Day(account.last_day) == Day(now)) return;
  BeginDay(account, now);
  session.Send<S2C_User_Quest_Data>(ToRecord(account.quests));
  session.Send<S2C_User_Shop_Data>(ShopOffers(account, now));
  Reward separate_rewards;
  session.Send<S2C_User_AttenInfo_Data>(GiveAttendanceRewards(account, now, separate_rewards));
  SendSeparateRewards(session, std::move(separate_rewards));
  session.Send<S2C_User_ADCount_Update>(0);
  session.Send<S2C_User_Ticket_Update>(ToRecords(account.tickets));
  SendMazeState(session, account);
  SendInvitations(server, account);  // the state of the daily reward for inviting a friend depends on the day
}

}  // namespace backend
