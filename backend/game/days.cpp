#include "backend/game/days.h"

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
  const auto now = std::ranges::find(themes, theme, [](const auto& row) { return row->MazeThemeID; });
  return (now == themes.end() || now + 1 == themes.end() ? themes.at(0) : now[1])->MazeThemeID;
}

void BeginDay(Account& account, std::int64_t now) {
  if (Day(account.last_day) == Day(now)) return;
  if (account.last_day > now) {  // the clock was set back: times that it has set before would come much too late
    account.quests.reset = account.shop.until = 0;
    for (CardPack& pack : account.packs) {
      if (pack.opened > now) {
        pack.ready -= pack.opened - now;
        pack.opened = now;
      }
      pack.reserved = std::min(pack.reserved, now);
    }
  }
  account.days_away = account.last_day ? static_cast<int>(Day(now) - Day(account.last_day)) : 0;
  account.last_day = now;
  account.ads = 0;
  if (account.days_away) account.maze_theme = NextMazeTheme(account.maze_theme);
  account.maze_changes = MazeChangesOfDay;
  account.maze_charges = MostMazeCharges;
  for (Ticket& ticket : account.tickets) {
    ticket.refill = NextDay(now);
    if (ticket.count >= ticket.most) continue;
    ticket.count = ticket.most;
    if (account.feats.ticket == ticket.id) account.feats.ticket = 0;  // the refill has returned this one
  }
  RenewQuests(account, now);
  RenewShop(account, now);
}

// ---- attendance ----

// The daily board comes after that for newcomers, and begins again when it is full. All other boards end.
static bool IsRunning(
    const Account& account, const TBL::ATTENDANCEDATA& board, const Attendance& state, std::int64_t now) {
  if (now < StartOfDay(board.EventStartDay) || now >= EndOfDay(board.EventEndDay)) return false;
  constexpr int LongAway = 14;
  const bool full = state.day + 1 >= static_cast<int>(board.AttenRewardID.size());
  switch (board.AttenType) {
    case AttendanceCheckType::Daily:
      return std::ranges::none_of(TBL::ATTENDANCEDATA_TABLE::RowsRef(), [&](const auto& other) {
        if (other->AttenType != AttendanceCheckType::FirstDaily) return false;
        const auto first = std::ranges::find(account.attendance, other->AttenID, &Attendance::id);
        return first == account.attendance.end() || first->day + 1 < static_cast<int>(other->AttenRewardID.size()) ||
               Day(first->rewarded) == Day(now);
      });
    case AttendanceCheckType::Comeback: return (state.day >= 0 && !full) || account.days_away >= LongAway;
    default: return !full || Day(state.rewarded) == Day(now);
  }
}

std::vector<Record<AttenInfo>> Attend(Account& account, std::int64_t now, Reward& untold) {
  std::vector<Record<AttenInfo>> boards;
  for (const auto& board : TBL::ATTENDANCEDATA_TABLE::RowsRef()) {
    auto state = std::ranges::find(account.attendance, board->AttenID, &Attendance::id);
    if (state == account.attendance.end()) state = account.attendance.insert(state, Attendance{board->AttenID});
    if (!IsRunning(account, *board, *state, now)) continue;
    Reward reward;
    const bool today = Day(state->rewarded) != Day(now);
    if (today) {
      state->rewarded = now;
      state->day = (state->day + 1) % static_cast<int>(board->AttenRewardID.size());
      const int id = board->AttenRewardID[state->day];
      const auto row = TBL::ATTENDANCEREWARDDATA_TABLE::FindById(id);
      reward = Give(account, {{row->ItemID, row->ItemAmount}}, now);
      untold.cards.insert(untold.cards.end(), reward.cards.begin(), reward.cards.end());
      untold.over.insert(untold.over.end(), reward.over.begin(), reward.over.end());
      reward.Unpack();
    }
    boards.emplace_back(
        board->AttenID, state->day, today, ToRecords(reward.items), ToRecords(reward.cards), ToRecords(reward.over));
  }
  account.days_away = 0;
  return boards;
}

void TellRest(Session& session, Reward untold) {
  untold.Flatten();
  if (!untold.items.empty() || !untold.cards.empty())
    session.Send<S2C_User_Data_Changed>(0, ToRecords(untold.items), ToRecords(untold.cards), nullptr);
}

void TellMaze(Session& session, const Account& account) {
  session.Send<S2C_User_MazeTheme_Change>(0, account.maze_theme, account.maze_changes, 1);
  session.Send<S2C_User_MazeTheme_CountCharge>(0, account.maze_changes, MostMazeCharges, account.maze_charges);
}

void TellOfNewDay(GameServer& server, Session& session, Account& account) {
  const std::int64_t now = server.Now();
  if (Day(account.last_day) == Day(now)) return;
  BeginDay(account, now);
  session.Send<S2C_User_Quest_Data>(ToRecord(account.quests));
  session.Send<S2C_User_Shop_Data>(ShopOffers(account, now));
  Reward untold;
  session.Send<S2C_User_AttenInfo_Data>(Attend(account, now, untold));
  TellRest(session, std::move(untold));
  session.Send<S2C_User_ADCount_Update>(0);
  session.Send<S2C_User_Ticket_Update>(ToRecords(account.tickets));
  TellMaze(session, account);
  TellInvitations(server, account);  // one of the rewards is daily
}

}  // namespace backend
