#include "backend/game/seasons.h"

#include "backend/game/event_modes.h"
#include "backend/game/fake_accounts.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/new_account.h"
#include "backend/game/progress.h"
#include "backend/game/rankings.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "backend/program.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/event_mode_generated.h"
#include "protocol/mail_generated.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using namespace NetworkVeltrane;
using backend::Account, backend::Item;

struct Seasons : testing::Test {
  enum { Gold = 1, Jewels = 2, PassPoint = 13, Trophy = 21, Pass = 204, Tier = 205, BoxPoint = 206, BoxGold = 207 };

  const tests::TemporaryFolder folder;
  backend::AccountStore accounts{folder.At("accounts")};
  const std::int64_t first_end = backend::StartOfDay("2027-04-01"), second_end = backend::StartOfDay("2027-07-01");
  std::int64_t now = first_end - 100;

  void SetUp() override { backend::LoadTables(backend::BesideProgram("content/patch")); }

  Account& AddAccount(const std::string& name, const engine::List<Item>& items) {
    Account& account = *accounts.Create();
    backend::FillNewAccount(account, now, backend::TutorialDone);
    account.nickname = name;
    account.mails.clear();
    for (const Item& item : items) account.Add(item.id, item.count);
    backend::UpdateProgress(account, nullptr);
    backend::UpdateStandings(accounts, now);
    accounts.Commit();
    return account;
  }
  static int CountIn(const backend::Mail& mail, int item) {
    const auto found = std::ranges::find(mail.items, item, &Item::id);
    return found == mail.items.end() ? 0 : found->count;
  }
};

TEST_F(Seasons, EachSeasonBeginsWhenTheSeasonBeforeItEnds) {
  std::int64_t next = 0;
  for (const auto& season : TBL::SEASONDATA_TABLE::RowsRef()) {
    if (next) EXPECT_EQ(backend::StartOfDay(season->StartDay), next) << season->SeasonID;
    next = backend::EndOfDay(season->EndDay);
  }
  EXPECT_GT(next, backend::StartOfDay("2099-12-31"));
}

TEST_F(Seasons, UntakenRewardsComeByMailAndTrophiesAreLimited) {
  Account& anna = AddAccount("Anna", {{Trophy, 5'300}, {Pass, 1}, {Tier, 2}, {PassPoint, 30}});
  anna.feats.season_duels = {4, 1};
  anna.player_class = 16;  // out of date; CloseSeason must use class 17, to which her trophies belong
  anna.pass = {{.tier = 0, .took_paid_reward = true, .took_free_reward = true},
      {.tier = 1, .took_paid_reward = false, .took_free_reward = true}};
  // The rewards that Anna has taken for her trophies. A new season lowers the trophies to 4000. The rewards 1402 and
  // 1501 need more, so BeginSeason must remove them from this list, and Anna can earn them again.
  anna.class_rewards = {1201, 1301, 1401, 1402, 1501};
  anna.feats.trials = {{1001, backend::RewardTaken}, {1002, backend::RewardWaits}};
  anna.feats.event_progress = {{2, 7}};
  backend::ChangePassTickets(anna, 1, 1);
  const int daily_tickets = anna.tickets[0].daily_count;
  backend::CloseSeason(accounts, now);
  EXPECT_FALSE(backend::BeginSeason(anna, now)) << "the season still runs";

  now = first_end;
  backend::CloseSeason(accounts, now);
  const Account before = anna;
  ASSERT_TRUE(backend::BeginSeason(anna, now));
  ASSERT_EQ(anna.mails.size(), 1u);
  EXPECT_EQ(CountIn(anna.mails[0], Jewels), 10 * 17 + 30 + 100);  // for duels in class 17, for tier 2, and for class 15
  EXPECT_EQ(CountIn(anna.mails[0], Gold), 500 + 150 + 4'500);     // for tiers 1 and 2, and for class 16
  EXPECT_EQ(CountIn(anna.mails[0], 9002000), 0) << "she has already taken the pass's first reward";
  EXPECT_EQ(CountIn(anna.mails[0], 9001000), 1) << "the reward for the second opponent of the trial";
  EXPECT_TRUE(anna.feats.trials.empty());
  EXPECT_TRUE(anna.feats.event_progress.empty());
  EXPECT_EQ(anna.Count(Trophy), 4'000);
  EXPECT_EQ(std::tuple(anna.player_class, anna.previous_class), std::tuple(14, 17));
  EXPECT_EQ(anna.class_rewards, (engine::List<int>{1201, 1301, 1401}));
  for (const int item : {PassPoint, Pass, Tier}) EXPECT_EQ(anna.Count(item), 0) << item;
  EXPECT_TRUE(anna.pass.empty());
  EXPECT_EQ(anna.tickets[0].daily_count, daily_tickets - 2);
  EXPECT_EQ(anna.feats.badges.at(0).id, 101);
  EXPECT_EQ(backend::ChangesOfSeason(before, anna).size(), 4u);

  // Carl's account looks as if it had been created before the season ended. CloseSeason must not end the season for
  // Anna a second time because of this.
  AddAccount("Carl", {}).created_at = first_end - 1;
  backend::CloseSeason(accounts, now);
  EXPECT_FALSE(backend::BeginSeason(anna, now));
  EXPECT_EQ(anna.mails.size(), 1u);
}

TEST_F(Seasons, ASeasonBeginsOnceForAPlayerWhoWasAway) {
  Account& bert = AddAccount("Bert", {{Trophy, 900}, {Tier, 35}, {BoxPoint, 10}, {BoxGold, 24'900}});
  for (const std::int64_t season_end : {first_end, second_end}) backend::CloseSeason(accounts, season_end);
  ASSERT_TRUE(backend::BeginSeason(bert, second_end));
  ASSERT_EQ(bert.mails.size(), 1u);
  EXPECT_EQ(bert.Count(Trophy), 900);
  EXPECT_EQ(bert.Count(BoxGold), 0);
  EXPECT_FALSE(backend::BeginSeason(bert, second_end));
}

TEST_F(Seasons, APlayerWhoIsAwayForTwoSeasonsLosesNothing) {
  Account& anna = AddAccount("Anna", {{Trophy, 5'300}});
  anna.feats.season_duels = {4, 1};
  const std::int64_t third_end = backend::StartOfDay("2027-10-01");
  backend::CloseSeason(accounts, first_end);
  // During the second season, Anna buys a season pass, which players receive only in the lobby. She returns to the
  // lobby after the third season, and must then get the pass of the season that is running.
  anna.standing.past_season.has_bought_pass = true;
  for (const std::int64_t season_end : {second_end, third_end}) backend::CloseSeason(accounts, season_end);
  ASSERT_TRUE(backend::BeginSeason(anna, third_end));
  ASSERT_EQ(anna.mails.size(), 1u);
  EXPECT_EQ(CountIn(anna.mails[0], Jewels), 10 * 17 + 100) << "for duels in class 17, and for reaching class 15";
  EXPECT_EQ(anna.Count(Pass), 1);
  EXPECT_EQ(anna.feats.badges.size(), 3u) << "one for each season";
}

// CloseSeason writes one account after the other. If the server is killed meanwhile, it closes the season for the
// remaining accounts after its next start.
TEST_F(Seasons, AnInterruptedEndOfASeasonIsCompletedAfterARestart) {
  Account& anna = AddAccount("Anna", {{Trophy, 5'300}});
  Account& bert = AddAccount("Bert", {{Trophy, 5'200}, {Pass, 1}});
  backend::CloseSeason(accounts, first_end);
  const backend::Standing written = anna.standing;
  accounts.RollBack();
  anna.standing = written;  // only her account was written before the server was killed
  backend::CloseSeason(accounts, first_end);
  EXPECT_EQ(bert.standing.past_season.rank, 2);
  ASSERT_TRUE(backend::BeginSeason(bert, first_end));
  EXPECT_EQ(bert.Count(Pass), 0);
}

TEST_F(Seasons, SeasonsEndOnTimeAfterTheServersClockWasSetBack) {
  // The clock is wrong at first, and shows the end of the second season.
  Account& anna = AddAccount("Anna", {});
  backend::CloseSeason(accounts, second_end);
  ASSERT_TRUE(backend::BeginSeason(anna, second_end));
  now = second_end;
  Account& bert = AddAccount("Bert", {});
  // Setting the clock back must not begin a season, even if the clock then shows a time at which a season begins.
  for (const std::int64_t real_time : {first_end, first_end - 100}) {
    backend::CloseSeason(accounts, real_time);
    for (Account* const account : {&anna, &bert}) EXPECT_FALSE(backend::BeginSeason(*account, real_time));
  }
  // From then on, the clock goes forward as usual.
  for (const std::int64_t season_end : {first_end, second_end}) {
    backend::CloseSeason(accounts, season_end);
    for (Account* const account : {&anna, &bert}) EXPECT_TRUE(backend::BeginSeason(*account, season_end));
  }
}

// Some computers start with a wrong clock, which is corrected a moment later.
TEST_F(Seasons, ASeasonEndsOnlyOnceIfTheServerStartsWithAClockInThePast) {
  Account& anna = AddAccount("Anna", {});
  backend::CloseSeason(accounts, first_end);
  ASSERT_TRUE(backend::BeginSeason(anna, first_end));
  for (const std::int64_t start : {std::int64_t{0}, first_end}) {
    backend::CloseSeason(accounts, start);
    EXPECT_FALSE(backend::BeginSeason(anna, start)) << start;
  }
}

TEST_F(Seasons, APassTakesItsExtraTicketsBackWhenTheSeasonEnds) {
  Account& anna = AddAccount("Anna", {});
  const auto daily_tickets = [&] {
    std::map<int, int> counts;
    for (const backend::Ticket& ticket : anna.tickets) counts[ticket.id] = ticket.daily_count;
    return counts;
  };
  const auto before = daily_tickets();
  for (int times = 0; times < 2; ++times) backend::Give(anna, {{Pass, 1}}, now);  // a second pass adds no tickets
  enum { MazeTicket = 202, CoopTicket = 203 };
  for (const int ticket : {MazeTicket, CoopTicket})
    EXPECT_EQ(daily_tickets().at(ticket), before.at(ticket) + 2) << ticket;
  now = first_end;
  backend::CloseSeason(accounts, now);
  backend::CloseSeason(accounts, now - 100);  // as if the server had restarted with its clock set back
  ASSERT_TRUE(backend::BeginSeason(anna, now));
  EXPECT_EQ(daily_tickets(), before);
}

TEST_F(Seasons, ClosingASeasonForAnOldAccountDoesNotAffectNewAccounts) {
  now = first_end + 100;
  Account& anna = AddAccount("Anna", {{Pass, 1}});
  AddAccount("Carl", {}).created_at = first_end - 1;
  backend::CloseSeason(accounts, now);
  EXPECT_FALSE(backend::BeginSeason(anna, now));
}

TEST_F(Seasons, ClosingASeasonAfterAnAccountWasDeletedDoesNotAffectNewAccounts) {
  now = first_end + 100;
  Account& anna = AddAccount("Anna", {});
  // Fake accounts look as if they had been created before the season ended. When Anna's account is deleted, a fake
  // account becomes the first one. CloseSeason must not end the season again because of this.
  backend::AddFakeAccounts(accounts, 5, {}, now);
  Account& bert = AddAccount("Bert", {{Pass, 1}});
  accounts.Delete(anna);
  accounts.Commit();
  backend::CloseSeason(accounts, now);
  EXPECT_FALSE(backend::BeginSeason(bert, now));
}

TEST_F(Seasons, APassThatIsSoldWhenASeasonBeginsBelongsToThatSeason) {
  const tests::GameServer server{folder.At("served")};
  for (const bool in_battle : {false, true}) {
    SCOPED_TRACE(in_battle);
    tests::GameClient anna(server.port());
    anna.SignIn(in_battle ? "anna in battle" : "anna");
    anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
    const std::int64_t season_end = anna.Next<S2C_User_Load_SubData>()->TSeasonEndTime();
    if (in_battle) server.Order("sold 201");  // Anna buys the season pass while the old season still runs
    const std::int64_t seconds_left = season_end - anna.Ask<S2C_User_Now, C2S_User_Now>(0)->TTime();
    // Clients send this request only from a battle, so the server assumes that Anna is in a battle.
    if (in_battle) anna.Send<C2S_Battle_Zone_Exit>(0, 0);
    // Clients send C2S_Time_Sync every few seconds. If a new season is due and the player is not in a battle, the
    // server then begins it.
    anna.Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
    server.Order("advance " + std::to_string(seconds_left));
    server.Order("sold 201");  // Anna buys the season pass of the new season
    anna.Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
    EXPECT_EQ(tests::Count(anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0)->Iteminfos(), Pass), 1);
    server.Order("cut");
  }
}

TEST_F(Seasons, EventsEndWithTheSeasonUnlessTheyHaveTheirOwnSchedule) {
  backend::Events events;
  const auto& trial = *TBL::EVENTMODEDATA_TABLE::FindById(1);
  EXPECT_EQ(events.TimesOf(trial, now).to, first_end);
  EXPECT_EQ(events.TimesOf(trial, first_end).to, second_end);
  events.times_set_by_testers[1] = {now, second_end + 1};
  EXPECT_EQ(events.TimesOf(trial, now).to, second_end + 1);
}

TEST_F(Seasons, TiersAreSoldOnlyDuringASeason) {
  enum { TooFewJewels = 3, WrongState = 4 };
  const tests::GameServer server{folder.At("served")};
  tests::GameClient anna(server.port());
  anna.SignIn("anna");
  const auto buy_tier = [&] { return anna.Ask<S2C_User_SeasonPass_Unlock, C2S_User_SeasonPass_Unlock>(0)->NResult(); };
  server.Order("give 2 -100");  // takes away all her jewels
  EXPECT_EQ(buy_tier(), TooFewJewels);
  server.Order("give 2 10000");
  EXPECT_EQ(buy_tier(), 0);
  // Puts the clock forward to a time after the last season. This takes two orders, since the number of seconds in an
  // order is limited.
  for (int i = 0; i < 2; ++i) server.Order("advance 1200000000");
  EXPECT_EQ(buy_tier(), WrongState);
}

// After a battle, the server sends the message about a new tier only when the player is in the lobby. The request for
// the next duel shows the server that the player is there.
TEST_F(Seasons, ATierFromADuelIsSentBeforeTheNextDuel) {
  const tests::GameServer server{folder.At("served")};
  tests::GameClient anna(server.port());
  anna.SignIn("anna");
  anna.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
  // Clients send C2S_Battle_Zone_Exit only from a battle, and C2S_User_Now before they load the lobby. So the server
  // assumes that Anna is on the way to the lobby.
  anna.Send<C2S_Battle_Zone_Exit>(0, 0);
  anna.Ask<S2C_User_Now, C2S_User_Now>(0);
  server.Order("give 13 90");  // points for the season pass, enough for a tier
  const auto gained = [&](int item) {
    return tests::Count(anna.Next<S2C_User_Data_Changed>()->StChangedItemInfoList(), item);
  };
  EXPECT_EQ(gained(PassPoint), 90);
  anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Matching), 0);
  EXPECT_EQ(gained(Tier), 1);
}

static auto LoadAccount(tests::GameClient& player) { return player.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0); }

static auto SeasonMailCount(const auto& mails) {
  return std::ranges::count(
      mails, "Mail_Season_Title", [](const PostInfo* mail) { return std::string(mail->Title()); });
}

// Reads the next list of news, and returns the number of the news about the season.
static int SeasonNewsNumber(tests::GameClient& player) {
  for (const auto message = player.Next<S2C_User_GM_News>(); const NewsInfo* news : message->StNewsInfoList())
    if (news->SNewsTitle() == "News_Season_Title") return news->No();
  return 0;
}

static size_t RankedStreakCount(tests::GameClient& player) {
  return player.Ask<S2C_User_DeathMatchRanking_Load, C2S_User_DeathMatchRanking_Load>({.BEnter = true})
      ->StDeathMatchRankingInfoList()
      .size();
}

// Players who are in a battle when the season ends are notified in the lobby. Players who are away are notified when
// they return.
TEST_F(Seasons, PlayersAreNotifiedOfANewSeasonOnceAndInTheLobby) {
  const tests::GameServer server{folder.At("served")};
  tests::GameClient anna(server.port()), bert(server.port());
  const std::string anna_uid = anna.SignIn("anna")->SUID();
  const int bert_id = bert.SignIn("bert")->UAID();
  LoadAccount(anna);
  LoadAccount(bert);
  bert.Ask<S2C_User_InviteFriend_SetFriend, C2S_User_InviteFriend_SetFriend>(anna_uid);
  const auto first_data = anna.Next<S2C_User_Load_SubData>();
  const std::int64_t season_end = first_data->TSeasonEndTime();
  const int old_season_news = SeasonNewsNumber(anna);
  const int next_season_id = first_data->NActiveSeasonID() + 1;
  server.Order("give 21 5300");  // trophies
  server.Order("give 13 90");    // points for the season pass
  server.Order("crowd 9");       // adds players, most of whom have a streak
  EXPECT_GT(RankedStreakCount(anna), 0u);

  // Clients send this request only from a battle, so the server assumes that Anna is in a battle.
  anna.Send<C2S_Battle_Zone_Exit>(0, 0);
  const std::int64_t seconds_left = season_end - anna.Ask<S2C_User_Now, C2S_User_Now>(0)->TTime();
  server.Order("cut");  // cuts both connections
  tests::GameClient returned_anna(server.port());
  returned_anna.SignIn("anna");
  LoadAccount(returned_anna);
  returned_anna.Send<C2S_Battle_Zone_Exit>(0, 0);  // she is in a battle again
  server.Order("advance " + std::to_string(seconds_left));
  returned_anna.Ask<S2C_Time_Sync, C2S_Time_Sync>(0, 0);
  // Clients send this request only from the lobby, so the server knows that Anna is there.
  returned_anna.Ask<S2C_User_Ranking_Load, C2S_User_Ranking_Load>(0);

  returned_anna.Send<C2S_Time_Sync>(0, 0);
  std::map<int, int> changes;
  const auto changed = returned_anna.Next<S2C_User_Data_Changed>();
  for (const ItemInfo* item : changed->StChangedItemInfoList()) changes[item->ItemID()] = item->ItemCount();
  EXPECT_EQ(changes, (std::map<int, int>{{Trophy, -1'300}, {PassPoint, -10}, {Tier, -1}}));
  EXPECT_EQ(changed->Userclass(), -3);
  const auto sub_data = returned_anna.Next<S2C_User_Load_SubData>();
  EXPECT_EQ(sub_data->NActiveSeasonID(), next_season_id);
  EXPECT_EQ(sub_data->StInviteFriendInfoList()[0]->NClass(), 14) << "Bert's class in the new season, though he is away";
  EXPECT_EQ(returned_anna.Next<S2C_User_MazeTheme_Change>()->NAutoUpdate(), 1);
  const auto notice = returned_anna.Next<S2C_User_Season_Notice>();
  EXPECT_EQ(std::tuple(notice->NSeasonID(), notice->NPrevTrophy(), notice->NTrophy()),
      std::tuple(next_season_id, 5'300, 4'000));
  const auto mails = returned_anna.Next<S2C_User_Post_Data>();
  EXPECT_NE(SeasonNewsNumber(returned_anna), old_season_news)
      << "the news needs a new number, since clients remember the numbers of the news that were read";
  EXPECT_EQ(RankedStreakCount(returned_anna), 0u) << "streaks end with the season, also those of players who are away";
  EXPECT_EQ(SeasonMailCount(mails->PostInfoList()), 1);
  EXPECT_EQ((returned_anna.Ask<S2C_User_Profile_Load, C2S_User_Profile_Load>(bert_id, 0)->NClass()), 14);

  tests::GameClient returned_bert(server.port());
  returned_bert.SignIn("bert");
  EXPECT_EQ(LoadAccount(returned_bert)->Userclass(), 14);
  EXPECT_EQ(returned_bert.Next<S2C_User_Season_Notice>()->NClass(), 14);
  EXPECT_EQ(LoadAccount(returned_bert)->Userclass(), 14);
  EXPECT_EQ(SeasonMailCount(returned_bert.Next<S2C_User_Load_SubData>()->StPostInfoList()), 1);
}
