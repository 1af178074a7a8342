#pragma once
// Who stands where, by trophies. Players without a name have no rank.
#include "backend/game/account_store.h"

namespace backend {

using Ranks = List<Shared<const Account>>;  // the first one first

Ranks Ranking(const AccountStore& accounts);
Ranks RankingAtMidnight(const AccountStore& accounts, std::int64_t now);  // of those who were there
Ranks PastRanking(const AccountStore& accounts);                          // the best of the last season
int RankIn(const Ranks& ranks, const Account& account);                   // 0 for who isn't among them

constexpr int ShownRanks = 100;

// Notes the trophies of all accounts that are changing.
void FollowRanks(AccountStore& accounts, std::int64_t now);

// Of who has more, a new season begins with so many.
constexpr int MostTrophiesOfNewSeason = 4000;

// To be asked when a season is over, before anything else changes for it. Each account that was there at its end keeps
// in `standing.past_season` its rank, trophies, class and duels, once, and its season's duels begin at 0. Its trophies,
// and all else, stay as they are until whoever settles the season with it sets `past_season.settled`; till then it is
// ranked as if it had begun the new season already.
void KeepSeason(AccountStore& accounts, int season, std::int64_t end);

}  // namespace backend
