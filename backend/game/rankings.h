#pragma once
// Rankings by trophies. Players without a name have no rank.
#include "backend/game/account_store.h"

namespace backend {

using RankedAccounts = List<Shared<const Account>>;  // the best first

RankedAccounts Ranking(const AccountStore& accounts);
RankedAccounts RankingAtMidnight(const AccountStore& accounts, std::int64_t now);  // the ranking at the last midnight
RankedAccounts PastRanking(const AccountStore& accounts);         // the best hundred of the last season
int RankIn(const RankedAccounts& ranks, const Account& account);  // from 1; 0 if the account isn't in the ranking

constexpr int MaxShownRank = 100;

// Updates `standing` in all accounts of AccountStore::changing.
void UpdateStandings(AccountStore& accounts, std::int64_t now);

// Players with more trophies begin a new season with this many.
constexpr int MaxTrophiesAtSeasonStart = 4000;

// Call when a season is over, before any account changes in the next season. Stores the final rank, trophies, class and
// duels of each account in `standing.past_season`, and resets the season's duels. Everything else stays as it is
// until BeginSeason (seasons.h) begins the new season for the account and sets `past_season.settled`. Until then, the
// account is ranked as if it had begun the new season already. Skips accounts that have stored this season before, or
// that were created after its end.
void StoreSeasonResults(AccountStore& accounts, int season);

}  // namespace backend
