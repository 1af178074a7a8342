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
  std::ranges::stable_sort(ranks, std::greater(), [&](const auto& one) { return trophies(*one); });
  return ranks;
}

Ranks Ranking(const AccountStore& accounts) {
  return Ranked(accounts, [](const Account& one) { return one.standing.trophies; });
}

Ranks RankingAtMidnight(const AccountStore& accounts, std::int64_t now) {
  Ranks ranks = Ranked(accounts, [now](const Account& one) {
    const Standing& standing = one.standing;
    return Day(standing.changed) == Day(now) ? standing.at_midnight : standing.trophies;
  });
  std::erase_if(ranks, [now](const auto& one) { return Day(one->created) == Day(now); });
  return ranks;
}

Ranks PastRanking(const AccountStore& accounts) {
  const auto past = [](const auto& one) -> const PastSeason& { return one->standing.past_season; };
  Ranks ranks(accounts.All().begin(), accounts.All().end());
  std::erase_if(ranks, [&](const auto& one) { return past(one).rank == 0 || past(one).rank > ShownRanks; });
  std::ranges::sort(ranks, {}, [&](const auto& one) { return past(one).rank; });
  return ranks;
}

int RankIn(const Ranks& ranks, const Account& account) {
  const auto found = std::ranges::find(ranks, &account, [](const auto& one) { return one.get(); });
  return found == ranks.end() ? 0 : static_cast<int>(found - ranks.begin()) + 1;
}

void FollowRanks(AccountStore& accounts, std::int64_t now) {
  List<Shared<Account>> moved;
  for (const int uaid : accounts.changing()) {
    const auto account = accounts.Find(uaid);
    if (!account) continue;  // the account was deleted
    Standing& standing = account->standing;
    int trophies = account->Count(Id(UserItemType::Trophy));
    if (!standing.past_season.settled) trophies = std::min(trophies, MostTrophiesOfNewSeason);
    if (trophies == standing.trophies) continue;
    if (Day(standing.changed) != Day(now)) standing.at_midnight = standing.trophies;
    standing.trophies = trophies;
    standing.changed = now;
    moved.push_back(account);
  }
  if (moved.empty()) return;
  const Ranks ranks = Ranking(accounts);
  for (const auto& account : moved) {
    Standing& standing = account->standing;
    const int rank = RankIn(ranks, *account);
    if (rank && (!standing.best_rank || rank < standing.best_rank)) standing.best_rank = rank;
    standing.best_trophies = std::max(standing.best_trophies, standing.trophies);
  }
}

void KeepSeason(AccountStore& accounts, int season) {
  const auto kept = [season](const Account& one) { return one.standing.past_season.id == season; };
  List<Shared<Account>> left;
  for (const auto& account : accounts.All()) {
    int& last = account->standing.past_season.id;
    if (last > season) {  // the clock was ahead; that season has yet to end
      accounts.Change(*account);
      last = season;
    }
    if (!kept(*account)) left.push_back(account);
  }
  if (left.empty()) return;
  // If the server was killed while it saved the accounts, some of them have stored the season already.
  const Ranks ranks = Ranked(accounts,
      [&](const Account& one) { return kept(one) ? one.standing.past_season.trophies : one.standing.trophies; });
  for (const auto& account : left) {
    accounts.Change(*account);
    Standing& standing = account->standing;
    Duels& duels = account->feats.season_duels;
    // The account's own class may not reflect the last duel yet.
    standing.past_season = {season, RankIn(ranks, *account), standing.trophies, TBL::ClassOfTrophies(standing.trophies),
        std::exchange(duels, {}), false};
    // Changes both, so that the new order doesn't look like a fall since midnight.
    standing.trophies = standing.at_midnight = std::min(standing.trophies, MostTrophiesOfNewSeason);
  }
}

}  // namespace backend
