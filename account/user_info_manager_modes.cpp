// The functions of UserInfoManager for tickets, mazes and co-op battles.
#include "account/cooperation_round_reward_info.h"
#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "engine/clamped_int.h"
#include "net/network_manager.h"
#include "protocol/records_generated.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"

using TBL::MAZEMAPDATA_TABLE;

// ---- tickets ----

// The type of the item if it is a ticket, otherwise None.
static UserItemType TicketType(int item_id) {
  if (item_id <= 0) return UserItemType::None;
  const auto row = TBL::ITEMDATA_TABLE::FindById(item_id);
  switch (const UserItemType type = row ? row->ItemType : UserItemType::None) {
    case UserItemType::PVPTicket:
    case UserItemType::PVETicket:
    case UserItemType::CoopTicket:
    case UserItemType::AIEventModeTicket:
    case UserItemType::RandomDeckModeTicket:
    case UserItemType::DeathMatchModeTicket:
    case UserItemType::MirrorModeTicket: return type;
    default: return UserItemType::None;
  }
}

void UserInfoManager::AddUserTicketItemInfo(
    int item_id, int item_count, int item_max_count, std::int64_t item_reset_time) {
  const UserItemType type = TicketType(item_id);
  if (type == UserItemType::None) return;
  UserTicketItemInfo& ticket = DicUserTicketItemList.try_emplace(type, item_id).first->second;
  ticket.TicketItemCount = item_count;
  ticket.TicketItemMaxCount = item_max_count;
  ticket.TicketItemResetTime = item_reset_time;
}

void UserInfoManager::AddUserTicketItemInfo(const NetworkVeltrane::TicketInfo& info) {
  AddUserTicketItemInfo(info.NID(), info.NCount(), info.NMaxCount(), info.TNextResetTime());
}

void UserInfoManager::UpdateUserTicketItemCount(int item_id, int item_count) {
  const auto ticket = DicUserTicketItemList.find(TicketType(item_id));
  if (ticket != DicUserTicketItemList.end()) ticket->second.TicketItemCount = item_count;
}

int UserInfoManager::GetUserTicketItemCount(UserItemType type) const {
  const auto ticket = DicUserTicketItemList.find(type);
  return ticket == DicUserTicketItemList.end() ? 0 : ticket->second.TicketItemCount;
}

int UserInfoManager::GetMaxUserTicketItemCount(UserItemType type) const {
  const auto ticket = DicUserTicketItemList.find(type);
  return ticket == DicUserTicketItemList.end() ? 0 : ticket->second.TicketItemMaxCount;
}

DateTime UserInfoManager::GetUserTicketResetTime(UserItemType type) const {
  const auto ticket = DicUserTicketItemList.find(type);
  return SystemDef::ConvertFromUnixTimestamp(
      ticket == DicUserTicketItemList.end() ? 0 : ticket->second.TicketItemResetTime);
}

std::string UserInfoManager::GetUserTicketResetRemainTimeInfo(UserItemType type) const {
  const TimeSpan left = GetUserTicketResetTime(type) - Network().ServerClock();
  const std::string text = TBL::TimeText({{"Time_Hour", left.Hours()}, {"Time_Min", left.Minutes()}});
  return text.empty() ? "-" : text;
}

// ---- mazes ----

void UserInfoManager::UpdateUserMazeClearedInfo(int maze_theme_id, int last_maze_cleared_id) {
  if (maze_theme_id <= 0 || last_maze_cleared_id <= 0) return;
  UserMazeClearInfo& theme = DicMazeClearList.try_emplace(maze_theme_id, maze_theme_id).first->second;
  theme.LastClearedMazeID = std::max(theme.LastClearedMazeID, last_maze_cleared_id);
}

int UserInfoManager::GetLastClearedMazeID(int theme_id) const {
  const auto theme = DicMazeClearList.find(theme_id);
  return theme == DicMazeClearList.end() ? 0 : theme->second.LastClearedMazeID;
}

// Players clear the mazes of a theme in the order of their ids. So a maze is cleared if its id is not higher than
// the id of the last cleared maze.
bool UserInfoManager::IsClearedMaze(int maze_id) const {
  return maze_id > 0 && GetLastClearedMazeID(TBL::MazeTheme(maze_id)) >= maze_id;
}

bool UserInfoManager::IsEnableEnterMaze(int maze_id) const {
  if (IsClearedMaze(maze_id)) return true;
  const auto maze = MAZEMAPDATA_TABLE::FindById(maze_id);
  if (maze_id <= 0 || !maze) return false;
  if (maze->Lv == 1) return true;
  const auto last_cleared = MAZEMAPDATA_TABLE::FindById(GetLastClearedMazeID(TBL::MazeTheme(maze_id)));
  return last_cleared && maze->Lv == last_cleared->Lv + 1;
}

// ---- co-op ----

void UserInfoManager::SetCooperationThemeID(int theme_id) {
  CurrentCooperationThemeID = theme_id;
  CooperationRoundRewardList.clear();
  for (const auto& row : TBL::COOPREWARDDATA_TABLE::RowsRef())
    if (row->CoopThemeID == theme_id)
      CooperationRoundRewardList.push_back(
          std::make_shared<CooperationRoundRewardInfo>(row->RewardRound, row->RewardID));
}

Shared<CooperationRoundRewardInfo> UserInfoManager::GettCooperationRoundRewardInfo(int index) const {
  const auto position = static_cast<size_t>(index);
  return position < CooperationRoundRewardList.size() ? CooperationRoundRewardList[position] : nullptr;
}

void UserInfoManager::UpdateCooperationClearedRound(int round) {
  CurrentCooperationClearedRound = std::max(CurrentCooperationClearedRound, round);
}

void UserInfoManager::SetCooperationResult(int exchangeable_rounds, int best_round) {
  CooperationClearedRoundChangeValue = ClampedDifference(exchangeable_rounds, CurrentTotalCooperationClearedRound);
  CurrentTotalCooperationClearedRound = exchangeable_rounds;
  UpdateCooperationClearedRound(best_round);
}

// Returns the round of the highest reward that the player has reached. If the player has not reached any reward,
// returns the round of the first one. If there are no rewards, returns 0.
int UserInfoManager::GetLastReceivedCooperationRewardRound() const {
  const auto& rewards = CooperationRoundRewardList;
  if (rewards.empty()) return 0;
  const auto next_reward = std::find_if(rewards.begin() + 1, rewards.end(),
      [&](const auto& reward) { return CurrentCooperationClearedRound < reward->RewardRound; });
  return (*std::prev(next_reward))->RewardRound;
}
