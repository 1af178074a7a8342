#include "backend/game/seasons.h"

#include <algorithm>

#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/progress.h"
#include "backend/game/rankings.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "protocol/progression_generated.h"
#include "tables/progress_tables.h"

namespace backend {

static constexpr int Trophy = Id(UserItemType::Trophy), Pass = Id(UserItemType::SeasonPassTicket),
                     Tier = Id(UserItemType::SeasonPassTier);
// Items that are reset to 0 when a season begins.
static constexpr int SeasonItems[] = {Id(UserItemType::RoyalPassPoint), Pass, Tier,
    Id(UserItemType::SeasonPassGoldPoint), Id(UserItemType::SeasonPassGold)};

void CloseSeason(AccountStore& accounts, std::int64_t now) { StoreSeasonResults(accounts, LastEndedSeason(now)); }

// ---- the new season ----

// Whether players can earn this reward again in each season.
static bool IsResetBySeason(const TBL::TROPHYCOLLECTREWARD& reward) {
  return reward.SeasonReward && reward.Trophy > MaxTrophiesAtSeasonStart;
}

// The rewards that the player has earned but not taken, and would lose when the new season begins.
static List<Item> UntakenRewards(const Account& account) {
  List<Item> rewards;
  const auto add = [&](int id, int count) {
    if (count > 0) AddTo(rewards, Item{id, count});
  };
  add(Id(UserItemType::Cash), DuelJewels(account.standing.past_season));
  add(Id(UserItemType::Gold), GoldInBox(account));  // the box belongs to the season pass
  for (const auto& row : TBL::SEASONPASSDATA_TABLE::RowsRef()) {
    if (row->SeasonPassTier > account.Count(Tier)) break;
    const auto found = std::ranges::find(account.pass, row->SeasonPassTier, &PassTier::tier);
    const PassTier taken = found == account.pass.end() ? PassTier{} : *found;
    if (!taken.took_free_reward) add(row->FreeRewardID, row->FreeRewardAmount);
    if (!taken.took_paid_reward && HasSeasonPass(account)) add(row->BuyRewardID, row->BuyRewardAmount);
  }
  for (const auto& row : TBL::ReachedClassRewards(account.player_class, account.Count(Trophy)))
    if (IsResetBySeason(*row) && !std::ranges::count(account.class_rewards, row->ID))
      add(row->RewardID, row->RewardAmount);
  for (const auto& [level_id, reward_state] : account.feats.trials)
    if (const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(level_id); level && reward_state == RewardWaits)
      add(level->EventAI_RewardID, level->EventAI_RewardAmount);
  return rewards;
}

bool BeginSeason(Account& account, std::int64_t now) {
  PastSeason& past = account.standing.past_season;
  if (past.settled) {
    // If the server's clock was ahead for a while, `past` may contain the results of a season that has not ended yet.
    // Setting back the id lets this season end for the player, too. But if the clock is behind now, the last season
    // would end again as soon as the clock is right. So the id is only set back for players who are signed in, and not
    // if the clock shows a time before the first season, as on computers that start with a wrong clock.
    if (CurrentSeason(now)) past.id = std::min(past.id, LastEndedSeason(now));
    return false;
  }
  past.settled = true;
  // Exchanges season pass points for tiers, since UntakenRewards must include the rewards of these tiers. The points
  // from the last battle may not have been exchanged yet.
  UpdateProgress(account, nullptr);
  if (const List<Item> untaken = UntakenRewards(account); !untaken.empty())
    AddMail(account, "Mail_Season", untaken, now);
  AwardBadge(account);

  // Removes the tickets that the season pass has added, since the pass ends with the season.
  if (HasSeasonPass(account)) ChangePassTickets(account, past.id, -1);
  for (const int item : SeasonItems) account.Add(item, -account.Count(item));
  account.pass.clear();
  account.feats.trials.clear();
  account.feats.event_progress.clear();
  account.previous_class = past.player_class;
  account.Add(Trophy, -std::max(account.Count(Trophy) - MaxTrophiesAtSeasonStart, 0));
  UpdateClass(account);
  std::erase_if(account.class_rewards, [](int id) {
    const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(id);
    return row && IsResetBySeason(*row);
  });
  if (std::exchange(past.has_bought_pass, false)) Give(account, {{Pass, 1}}, now);
  return true;
}

List<Item> ChangesOfSeason(const Account& before, const Account& after) {
  List<Item> changes{{Trophy, after.Count(Trophy) - before.Count(Trophy)}};
  for (const int item : SeasonItems) changes.push_back({item, after.Count(item) - before.Count(item)});
  std::erase_if(changes, [](const Item& change) { return change.count == 0; });
  return changes;
}

void SendSeasonNotice(Session& session, const Account& account, std::int64_t now) {
  const auto season = CurrentSeason(now);
  if (!season) return;
  const PastSeason& past = account.standing.past_season;
  session.Send<NetworkVeltrane::S2C_User_Season_Notice>({.NSeasonID = season->SeasonID,
      .TSeasonEndTime = EndOfDay(season->EndDay),
      .NJoined = past.duels.fights > 0,
      .NPrevClass = past.player_class,
      .NPrevTrophy = past.trophies,
      .NClass = account.player_class,
      .NTrophy = account.Count(Trophy)});
}

}  // namespace backend
