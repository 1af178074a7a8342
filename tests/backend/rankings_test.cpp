#include "backend/game/rankings.h"

#include "backend/game/game_data.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;
using backend::Account, backend::AccountStore, engine::Shared;

struct Rankings : testing::Test {
  static constexpr int Trophy = 21;

  const tests::TemporaryFolder folder;
  AccountStore accounts{folder.At("accounts")};
  std::int64_t now = backend::StartOfDay("2026-06-01") + 100;

  Account& AddAccount(const std::string& name, int trophies) {
    Account& account = *accounts.Create();
    account.nickname = name;
    account.created_at = now;
    ChangeTrophies(account, trophies);
    return account;
  }
  void ChangeTrophies(Account& account, int change) {
    accounts.BeginChange(account);
    account.Add(Trophy, change);
    backend::UpdateStandings(accounts, now);
    accounts.Commit();
  }
  static std::string Names(const backend::RankedAccounts& ranks) {
    std::string names;
    for (const auto& account : ranks) names += account->nickname;
    return names;
  }
};

TEST_F(Rankings, TheRanksAtMidnightAndTheBestRankAreStored) {
  Account& anna = AddAccount("A", 4100);
  Account& bert = AddAccount("B", 4300);
  AddAccount("", 4900);  // has no rank, since it has no name
  AddAccount("C", 4100);
  EXPECT_EQ(Names(backend::Ranking(accounts)), "BAC");
  now += backend::DaySeconds;
  AddAccount("D", 4500);
  // The first change of a day stores how many trophies the account had at midnight. The second change must not
  // overwrite this number.
  ChangeTrophies(anna, 250);
  ChangeTrophies(anna, 250);
  EXPECT_EQ(Names(backend::Ranking(accounts)), "ADBC");
  EXPECT_EQ(Names(backend::RankingAtLastMidnight(accounts, now)), "BAC");
  now += backend::DaySeconds;
  EXPECT_EQ(Names(backend::RankingAtLastMidnight(accounts, now)), "ADBC");
  ChangeTrophies(anna, -600);
  EXPECT_EQ(Names(backend::Ranking(accounts)), "DBCA");
  ChangeTrophies(bert, 2000);
  ChangeTrophies(anna, 1000);
  EXPECT_EQ(Names(backend::Ranking(accounts)), "BADC");
  EXPECT_EQ(anna.standing.best_rank, 1);
  EXPECT_EQ(anna.standing.best_trophies, 4600)
      << "the trophies with which the account was first, not the most trophies";
}

TEST_F(Rankings, TheResultsOfASeasonAreStoredAndTrophiesLimited) {
  Account& anna = AddAccount("A", 4100);
  Account& bert = AddAccount("B", 7000);
  Account& cleo = AddAccount("C", 900);
  bert.feats.duels = bert.feats.season_duels = {9, 5};
  backend::StoreSeasonResults(accounts, 3);
  backend::UpdateStandings(accounts, now);
  EXPECT_EQ(Names(backend::PastRanking(accounts)), "BAC");
  EXPECT_EQ(Names(backend::Ranking(accounts)), "ABC")
      << "A and B are now ranked with 4000 trophies each, and A is the older account";
  EXPECT_EQ(Names(backend::RankingAtLastMidnight(accounts, now + 1)), "") << "all accounts were created today";
  const backend::PastSeason& past = bert.standing.past_season;
  EXPECT_EQ(std::tuple(past.id, past.rank, past.trophies, past.duels.wins), std::tuple(3, 1, 7000, 5));
  EXPECT_EQ(bert.feats.season_duels.fights, 0);
  EXPECT_EQ(bert.feats.duels.fights, 9);
  EXPECT_EQ(bert.Count(Trophy), 7000) << "the account keeps its trophies until it begins the new season";

  // Does what the server does when a player begins the new season: the past season is settled, and at most 4000
  // trophies remain.
  for (Account* const account : {&anna, &bert, &cleo}) {
    account->standing.past_season.settled = true;
    ChangeTrophies(*account, std::min(4000 - account->Count(Trophy), 0));
  }
  ChangeTrophies(cleo, 3200);
  ChangeTrophies(bert, 30);
  EXPECT_EQ(Names(backend::Ranking(accounts)), "CBA");
  EXPECT_EQ(cleo.standing.best_rank, 0) << "she is first, but profiles show no rank with 4100 trophies";
}

TEST_F(Rankings, TheRankAtTheEndOfASeasonCanBeTheBest) {
  Account& anna = AddAccount("A", 7000);
  Account& bert = AddAccount("B", 5000);
  ChangeTrophies(anna, -3000);  // so Bert becomes first, although his own trophies don't change
  backend::StoreSeasonResults(accounts, 3);
  EXPECT_EQ(bert.standing.past_season.rank, 1);
  EXPECT_EQ(bert.standing.best_rank, 1);
}

TEST(GameServerRankings, ShowTheBestHundredAndThePlayer) {
  const tests::TemporaryFolder folder;
  const tests::GameServer server{folder.At("accounts")};
  server.Order("crowd 130");
  tests::GameClient anna(server.port());
  const int id = anna.SignIn("anna")->UAID();
  const auto ranks = anna.Ask<S2C_User_Ranking_Load, C2S_User_Ranking_Load>(0);
  ASSERT_EQ(ranks->StCurTopRankingInfoList().size(), 100u);
  ASSERT_EQ(ranks->StCurMyRankingInfoList().size(), 1u);
  const RankingInfo& own = *ranks->StCurMyRankingInfoList()[0];
  EXPECT_EQ(own.NUAID(), id);
  EXPECT_GT(own.NRank(), 100);
  EXPECT_EQ(own.NChangeRank(), 0) << "the account was created today, so it had no rank at midnight";
  EXPECT_EQ(ranks->TRankingCheckTime() % backend::DaySeconds, backend::DaySeconds - backend::UtcOffset)
      << "this must be a midnight in the game's time zone";

  server.Order("give 21 20000");
  const auto profile = anna.Ask<S2C_User_Profile_Load, C2S_User_Profile_Load>(id, 0);
  EXPECT_EQ(profile->NCurRank(), 1);
  EXPECT_EQ(profile->NMaxAllRank(), 1);
  EXPECT_EQ(profile->NMaxAllTrophy(), 20000);
  EXPECT_EQ(profile->NPrevRank(), 0);
}
