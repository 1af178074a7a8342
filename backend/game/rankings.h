#pragma once
// Rankings by trophies. Players without a name have no rank.
#include "backend/game/account_store.h"

namespace backend {

using Ranks = List<Shared<const Account>>;  // the best first

Ranks Ranking(const AccountStore& accounts);
Ranks RankingAtMidnight(const AccountStore& accounts, std::int64_t now);  // as it was at the last midnight
Ranks PastRanking(const AccountStore& accounts);                          // the best players of the last season
int RankIn(const Ranks& ranks, const Account& account);                   // 0 if the account isn't among them

constexpr int ShownRanks = 100;

// Updates the standing of all accounts in AccountStore::changing.
void UpdateStandings(AccountStore& accounts, std::int64_t now);

// Players with more trophies begin a new season with this many.
constexpr int MaxTrophiesAtSeasonStart = 4000;

// Call when a season is over, before anything else changes for the next one. Stores the final rank, trophies, class and
// duels of each account in `standing.past_season`, and resets the season's duels. Everything else stays as it is
// until BeginSeason (seasons.h) begins the new season for the account and sets `past_season.settled`. Until then, the
// account is ranked as if it had begun the new season already. Skips accounts that have stored this season before, or
// that were created after its end.
void StoreSeasonResults(AccountStore& accounts, int season);

}  // namespace backend
