#include "backend/game/rankings.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/rewards.h"
#include "protocol/rules.h"
#include "tables/progress_tables.h"

namespace backend {

// Returns all accounts that have a name, those with the most trophies first. If accounts have equal trophies, the
// oldest comes first.
template <class Trophies>
static RankedAccounts RankedBy(const AccountStore& accounts, Trophies trophies_of) {
  RankedAccounts ranking;
  for (const auto& account : accounts.All())
    if (!account->nickname.empty()) ranking.push_back(account);
  std::ranges::stable_sort(ranking, std::greater(), [&](const auto& account) { return trophies_of(*account); });
  return ranking;
}

RankedAccounts Ranking(const AccountStore& accounts) {
  return RankedBy(accounts, [](const Account& account) { return account.standing.trophies; });
}

RankedAccounts RankingAtLastMidnight(const AccountStore& accounts, std::int64_t now) {
  RankedAccounts ranking = RankedBy(accounts, [now](const Account& account) {
    const Standing& standing = account.standing;
    return Day(standing.changed_at) == Day(now) ? standing.trophies_at_midnight : standing.trophies;
  });
  std::erase_if(ranking, [now](const auto& account) { return Day(account->created_at) == Day(now); });
  return ranking;
}

RankedAccounts PastRanking(const AccountStore& accounts) {
  const auto past = [](const auto& account) -> const PastSeason& { return account->standing.past_season; };
  RankedAccounts ranking(accounts.All().begin(), accounts.All().end());
  std::erase_if(
      ranking, [&](const auto& account) { return past(account).rank == 0 || past(account).rank > MaxShownRank; });
  std::ranges::sort(ranking, {}, [&](const auto& account) { return past(account).rank; });
  return ranking;
}

int RankIn(const RankedAccounts& ranking, const Account& account) {
  const auto found = std::ranges::find(ranking, &account, [](const auto& ranked) { return ranked.get(); });
  return found == ranking.end() ? 0 : static_cast<int>(found - ranking.begin()) + 1;
}

static int RankedTrophies(const Account& account) {
  const int trophies = account.Count(Id(UserItemType::Trophy));
  // When a season ends, players lose all trophies above MaxTrophiesAtSeasonStart. The ranking ignores these trophies at
  // once, but they stay in the account until BeginSeason removes them and sets `settled`.
  return account.standing.past_season.settled ? trophies : std::min(trophies, MaxTrophiesAtSeasonStart);
}

int ShownClass(const Account& account) { return TBL::ClassOfTrophies(RankedTrophies(account)); }

void UpdateBestRank(Standing& standing, int rank) {
  // Earlier versions of the server also stored ranks that players had with fewer trophies.
  if (standing.best_trophies < MinTrophiesForRank) standing.best_rank = standing.best_trophies = 0;
  // Profiles don't show the ranks of players with fewer trophies. This also leaves out the ranks at the beginning of a
  // season, when the best players all have the same number of trophies.
  if (rank == 0 || standing.trophies < MinTrophiesForRank) return;
  const bool is_better = standing.best_rank == 0 || rank < standing.best_rank;
  if (is_better || (rank == standing.best_rank && standing.trophies > standing.best_trophies)) {
    standing.best_rank = rank;
    standing.best_trophies = standing.trophies;
  }
}

void UpdateStandings(AccountStore& accounts, std::int64_t now) {
  List<Shared<Account>> changed_accounts;
  for (const int uaid : accounts.changing()) {
    const auto account = accounts.Find(uaid);
    if (!account) continue;  // the account was deleted
    Standing& standing = account->standing;
    const int trophies = RankedTrophies(*account);
    if (trophies == standing.trophies) continue;
    if (Day(standing.changed_at) != Day(now)) standing.trophies_at_midnight = standing.trophies;
    standing.trophies = trophies;
    standing.changed_at = now;
    changed_accounts.push_back(account);
  }
  if (changed_accounts.empty()) return;
  const RankedAccounts ranking = Ranking(accounts);
  for (const auto& account : changed_accounts) UpdateBestRank(account->standing, RankIn(ranking, *account));
}

void StoreSeasonResults(AccountStore& accounts, int season) {
  // If the server's clock was ahead for a while, accounts may have the results of a later season (see BeginSeason).
  const auto is_stored = [season](const Account& account) { return account.standing.past_season.id >= season; };
  List<Shared<Account>> remaining;
  for (const auto& account : accounts.All())
    if (!is_stored(*account)) remaining.push_back(account);
  if (remaining.empty()) return;
  // If the server was killed during an earlier call, some accounts already have their results. Their standing.trophies
  // is already reduced for the next season, so the ranking uses the trophies in the results.
  const RankedAccounts ranking = RankedBy(accounts, [&](const Account& account) {
    return is_stored(account) ? account.standing.past_season.trophies : account.standing.trophies;
  });
  for (const auto& account : remaining) {
    accounts.BeginChange(*account);
    Standing& standing = account->standing;
    PastSeason& past = standing.past_season;
    Duels& duels = account->feats.season_duels;
    int earlier_jewels = 0;
    if (!past.settled) {
      // The player has not received the rewards of the earlier season in `past` yet. They must not get lost when `past`
      // is overwritten below.
      earlier_jewels = DuelJewels(past);
      AwardBadge(*account);
    }
    // Computes the class from the trophies, since Account::player_class may be outdated, for example during a battle.
    past = {.id = season,
        .rank = RankIn(ranking, *account),
        .trophies = standing.trophies,
        .player_class = TBL::ClassOfTrophies(standing.trophies),
        .duels = std::exchange(duels, {}),
        .earlier_jewels = earlier_jewels,
        .settled = false,
        // If this is true, the player has paid for the pass of `season`, but has not received it. BeginSeason will give
        // the player the pass of the new season instead.
        .has_bought_pass = past.has_bought_pass};
    UpdateBestRank(standing, past.rank);  // the account may have risen because others have lost trophies
    // Reduces trophies_at_midnight, too. Otherwise, the ranking would show that players have lost ranks since midnight.
    standing.trophies = standing.trophies_at_midnight = std::min(standing.trophies, MaxTrophiesAtSeasonStart);
  }
}

int DuelJewels(const PastSeason& past) {
  return past.earlier_jewels + (past.duels.fights > 0 ? 10 * past.player_class : 0);
}

void AwardBadge(Account& account) {
  // For each badge, the worst rank that earns it, and the badge's id.
  constexpr std::pair<int, int> Badges[] = {{10, 101}, {50, 102}, {100, 103}};
  const int rank = account.standing.past_season.rank;
  if (rank == 0) return;
  const auto badge = std::ranges::find_if(Badges, [rank](const auto& row) { return rank <= row.first; });
  if (badge != std::end(Badges)) account.feats.badges.push_back({badge->second, rank});
}

}  // namespace backend
