#pragma once
// Rankings by trophies. Players without a name have no rank.
#include "backend/game/account_store.h"

namespace backend {

using RankedAccounts = List<Shared<const Account>>;  // the best first

RankedAccounts Ranking(const AccountStore& accounts);
RankedAccounts RankingAtLastMidnight(const AccountStore& accounts, std::int64_t now);
RankedAccounts PastRanking(const AccountStore& accounts);           // the hundred best players of the previous season
int RankIn(const RankedAccounts& ranking, const Account& account);  // from 1; 0 if the account isn't in the ranking

constexpr int MaxShownRank = 100;

// The class that other players see. When a season ends, players with many trophies fall to a lower class. ShownClass
// returns this lower class at once, but Account::player_class changes only when BeginSeason (seasons.h) is called.
int ShownClass(const Account& account);

// Updates Account::standing in all accounts that have changed since the last AccountStore::Commit.
void UpdateStandings(AccountStore& accounts, std::int64_t now);
void UpdateBestRank(Standing& standing, int rank);  // `rank` is the account's current rank

// When a season ends, players lose all trophies above this number.
constexpr int MaxTrophiesAtSeasonStart = 4000;

// Stores each account's final rank, trophies, class and number of duels in `standing.past_season`, and sets the number
// of duels to 0. Call when `season` has ended, before players do anything in the next season.
void StoreSeasonResults(AccountStore& accounts, int season);

// How many jewels the player will get for duels in the past season, and in earlier seasons for which no jewels were
// given yet.
int DuelJewels(const PastSeason& past);
void AwardBadge(Account& account);  // gives the badge for the rank in `standing.past_season`, if this rank earns one

}  // namespace backend
