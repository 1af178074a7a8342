#include "backend/game/progress.h"

#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_server.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/account_generated.h"
#include "protocol/rules.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"

namespace backend {

int UpdateClass(Account& account) {
  const int old_class = account.player_class;
  account.player_class = TBL::ClassOfTrophies(account.Count(Id(UserItemType::Trophy)));
  return account.player_class - old_class;
}

// Exchanges season pass points for the next tiers of the pass. After the last tier, the points fill the pass's box of
// gold instead. Returns the changes of the account's items.
static List<Item> ExchangePassPoints(Account& account) {
  constexpr int PointItem = Id(UserItemType::RoyalPassPoint), TierItem = Id(UserItemType::SeasonPassTier);
  List<Item> changes;
  const auto exchange = [&](int points, int item, int count) {
    for (const Item& change : {Item{PointItem, -points}, Item{item, count}}) {
      account.Add(change.id, change.count);
      changes.push_back(change);
    }
  };
  while (const int points = account.Count(PointItem)) {
    const int tier = account.Count(TierItem);
    const auto row = TBL::SEASONPASSDATA_TABLE::FindById(tier);
    const bool is_last_tier = !row || !TBL::SEASONPASSDATA_TABLE::FindById(tier + 1);
    if (is_last_tier) {
      exchange(points, Id(UserItemType::SeasonPassGoldPoint), points);
    } else if (points >= row->SeasonPassPoint) {
      exchange(row->SeasonPassPoint, TierItem, 1);
    } else {
      break;
    }
  }
  return changes;
}

int GoldInBox(const Account& account) {
  const int points = account.Count(Id(UserItemType::SeasonPassGoldPoint));
  const int taken_gold = account.Count(Id(UserItemType::SeasonPassGold));
  return GoldInSeasonBox(points, taken_gold);
}

// If the current mission step asks for a maze stage that the player cleared before the step began, counts this earlier
// victory for the step.
static void CountEarlierClear(const Account& account, DeedCounter& deeds) {
  if (account.guide_mission.subs.empty()) return;
  const SubMission& step = account.guide_mission.subs.back();
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(step.id);
  const int stage = row->MissionTarget;  // 0 if any stage counts
  if (step.count > 0 || stage == 0 || row->MissionType != static_cast<int>(Deed::ClearMaze)) return;
  const auto clear = std::ranges::find(account.mazes, TBL::MazeTheme(stage), &MazeClear::theme);
  const int highest_won_stage = clear == account.mazes.end() ? 0 : clear->highest_stage;
  if (highest_won_stage >= stage)
    deeds.CountForMission({.deed = Deed::ClearMaze, .mode = DeedMode::Maze, .target = stage});
}

void UpdateProgress(Account& account, Session* session) {
  const int class_change = UpdateClass(account);
  const List<Item> changes = ExchangePassPoints(account);
  if (session && session->has_received_account && (class_change || !changes.empty()))
    session->Send<NetworkVeltrane::S2C_User_Data_Changed>(class_change, ToRecords(changes), nullptr, nullptr);
  DeedCounter deeds(account);
  if (const int packs = std::exchange(account.quests.uncounted_packs, 0))
    deeds.Count({.deed = Deed::OpenPack, .count = packs});
  deeds.Count({.deed = Deed::ReachClass, .target = account.player_class});
  CountEarlierClear(account, deeds);
  if (session && session->has_received_account)
    for (const NetworkVeltrane::Packet& message : deeds.Messages()) session->connection.Send(message);
}

}  // namespace backend
