#include "backend/game/rankings.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/rewards.h"
#include "tables/progress_tables.h"

namespace backend {

// Of accounts with equal trophies, the oldest comes first.
template <class Trophies>
static Ranks Ranked(const AccountStore& accounts, Trophies trophies) {
  Ranks ranks;
  for (const auto& account : accounts.All())
    if (!account->nickname.empty()) ranks.push_back(account);
  std::ranges::stable_sort(ranks, std::greater(), [&](const auto& account) { return trophies(*account); });
  return ranks;
}

Ranks Ranking(const AccountStore& accounts) {
  return Ranked(accounts, [](const Account& account) { return account.standing.trophies; });
}

Ranks RankingAtMidnight(const AccountStore& accounts, std::int64_t now) {
  Ranks ranks = Ranked(accounts, [now](const Account& account) {
    const Standing& standing = account.standing;
    return Day(standing.changed) == Day(now) ? standing.at_midnight : standing.trophies;
  });
  std::erase_if(ranks, [now](const auto& account) { return Day(account->created) == Day(now); });
  return ranks;
}

Ranks PastRanking(const AccountStore& accounts) {
  const auto past = [](const auto& account) -> const PastSeason& { return account->standing.past_season; };
  Ranks ranks(accounts.All().begin(), accounts.All().end());
  std::erase_if(ranks, [&](const auto& account) { return past(account).rank == 0 || past(account).rank > ShownRanks; });
  std::ranges::sort(ranks, {}, [&](const auto& account) { return past(account).rank; });
  return ranks;
}

int RankIn(const Ranks& ranks, const Account& account) {
  const auto found = std::ranges::find(ranks, &account, [](const auto& ranked) { return ranked.get(); });
  return found == ranks.end() ? 0 : static_cast<int>(found - ranks.begin()) + 1;
}

void UpdateStandings(AccountStore& accounts, std::int64_t now) {
  List<Shared<Account>> changed;
  for (const int uaid : accounts.changing()) {
    const auto account = accounts.Find(uaid);
    if (!account) continue;  // the account was deleted
    Standing& standing = account->standing;
    int trophies = account->Count(Id(UserItemType::Trophy));
    if (!standing.past_season.settled) trophies = std::min(trophies, MaxTrophiesAtSeasonStart);
    if (trophies == standing.trophies) continue;
    if (Day(standing.changed) != Day(now)) standing.at_midnight = standing.trophies;
    standing.trophies = trophies;
    standing.changed = now;
    changed.push_back(account);
  }
  if (changed.empty()) return;
  const Ranks ranks = Ranking(accounts);
  for (const auto& account : changed) {
    Standing& standing = account->standing;
    const int rank = RankIn(ranks, *account);
    if (rank && (!standing.best_rank || rank < standing.best_rank)) standing.best_rank = rank;
    standing.best_trophies = std::max(standing.best_trophies, standing.trophies);
  }
}

void StoreSeasonResults(AccountStore& accounts, int season) {
  const auto is_stored = [season](const Account& account) { return account.standing.past_season.id == season; };
  List<Shared<Account>> remaining;
  for (const auto& account : accounts.All()) {
    int& last = account->standing.past_season.id;
    if (last > season) {  // the clock was ahead; that season has yet to end
      accounts.BeginChange(*account);
      last = season;
    }
    if (!is_stored(*account)) remaining.push_back(account);
  }
  if (remaining.empty()) return;
  // If the server was killed while it saved the accounts, some accounts have stored the season already.
  const Ranks ranks = Ranked(accounts, [&](const Account& account) {
    return is_stored(account) ? account.standing.past_season.trophies : account.standing.trophies;
  });
  for (const auto& account : remaining) {
    accounts.BeginChange(*account);
    Standing& standing = account->standing;
    Duels& duels = account->feats.season_duels;
    // The account's own class may not reflect the last duel yet.
    standing.past_season = {season, RankIn(ranks, *account), standing.trophies, TBL::ClassOfTrophies(standing.trophies),
        std::exchange(duels, {}), false};
    // Changes both numbers, so that players don't seem to have fallen in the ranking since midnight.
    standing.trophies = standing.at_midnight = std::min(standing.trophies, MaxTrophiesAtSeasonStart);
  }
}

}  // namespace backend
