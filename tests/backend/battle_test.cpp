#include <fmt/format.h>

#include "backend/game/battle_rewards.h"
#include "backend/game/coop_zone.h"
#include "backend/game/duel_zone.h"
#include "backend/game/new_day.h"
#include "backend/game/progress.h"
#include "backend/game/rewards.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"
#include "tables/character_tables.h"
#include "tables/quest_tables.h"
#include "tables/skill_tables.h"
#include "tests/backend/battle_fixture.h"

using namespace tests;

static constexpr int Trophy = 21;

// In a friendly battle, the first player opens the room, and the second one joins it.
static void MatchPlayers(BattleZoneType type, Battles::Player& first, Battles::Player& second) {
  first.Send<C2S_Matching_Enter>(static_cast<int>(type), 0);
  const int room = IsFriendly(type) ? first.Last<S2C_Matching_Enter>()->NID() : 0;
  second.Send<C2S_Matching_Enter>(static_cast<int>(type), room);
}

TEST_F(Battles, BothPlayersOfADuelSeeTheSameFightsAndGetTheirRewards) {
  Player anna(*this), bert(*this);
  bert.on_placing = [&] { bert.Send<C2S_Battle_Zone_Skip_Waittime>(bert.uaid(), true); };  // places no units
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Exit>() && bert.Last<S2C_Battle_Zone_Exit>(); }));

  const auto fights = [](const Player& player) {
    std::string all;
    for (const Packet& packet : player.received)
      if (packet.Read<S2C_Battle_Zone_Create_Character>() || packet.Read<S2C_Battle_Zone_Battle_End>() ||
          packet.Read<S2C_Battle_Zone_Round_Result>())
        all.append(packet.Body().begin(), packet.Body().end());
    return all;
  };
  EXPECT_EQ(fights(anna), fights(bert));
  const auto result = anna.Last<S2C_Battle_Zone_PVPBattle_Result>();
  EXPECT_EQ(result->WinTeam(), BattleTeamType::Red);
  EXPECT_EQ(bert.Last<S2C_Battle_Zone_PVPBattle_Result>()->WinTeam(), BattleTeamType::Red);
  EXPECT_EQ(anna.Last<S2C_Battle_Zone_Round_Result>()->BattleRoundResult()[1]->BattleEnergy(), 0);
  EXPECT_EQ(anna.account->Count(Trophy), 50);
  EXPECT_EQ(bert.account->Count(Trophy), 0);
  ASSERT_TRUE(anna.account->feats.history.size() == 1 && bert.account->feats.history.size() == 1);
  EXPECT_EQ(bert.account->feats.history[0].other.trophies, 50) << "Anna's trophies after the duel";
  EXPECT_TRUE(anna.received.back().Read<S2C_Battle_Zone_Exit>()) << "this must be the last message of the battle";
  EXPECT_TRUE(anna.Last<S2C_User_Data_Changed>());
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), 0);
}

TEST_F(Battles, ABattleCostsOneTicketAlsoAfterALostConnection) {
  Player anna(*this);
  anna.ids_to_drop = {PacketId<C2S_Battle_Zone_Enter>};
  // maze_theme + 1 is the id of the theme's first stage.
  anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), anna.account->maze_theme + 1, BattleZoneType::PVE);
  anna.Send<C2S_Battle_Zone_Load_Complete>(anna.uaid());
  EXPECT_FALSE(anna.Last<S2C_Battle_Zone_Load_Complete>()) << "she has not entered the battle";

  const backend::Ticket& ticket = anna.account->tickets[0];
  const int old_count = ticket.count, battle_id = matchmaker.UnfinishedBattleId(anna.uaid());
  matchmaker.Leave(anna.uaid());  // before she has entered the battle
  for (int returns = 0; returns < 2; ++returns) anna.Send<C2S_Battle_Zone_ReEnter>(anna.uaid(), battle_id, 0);
  EXPECT_EQ(ticket.count, old_count - 1);
  EXPECT_EQ(anna.All<S2C_User_Ticket_Update>().size(), 1u);
}

// A client enters a battle two seconds after the server has announced it. If a request for another battle arrives in
// these two seconds, the server must refuse it, and keep the announced battle.
TEST_F(Battles, APlayerWhoIsAboutToEnterABattleCanStartNoOther) {
  Player anna(*this), bert(*this);
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  const int duel_id = matchmaker.UnfinishedBattleId(anna.uaid());
  constexpr int CoopType = static_cast<int>(BattleZoneType::Coop_Matching);
  EXPECT_NE((anna.Ask<S2C_Matching_Enter, C2S_Matching_Enter>(CoopType, 0)->Result()), 0);
  const int stage = anna.account->maze_theme + 1;
  EXPECT_NE(
      (anna.Ask<S2C_Battle_Zone_Create, C2S_Battle_Zone_Create>(anna.uaid(), stage, BattleZoneType::PVE)->Result()), 0);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), duel_id);
  // The server waits 15 seconds for Anna to enter the duel. After that, the duel begins without her, and she can start
  // another battle instead.
  schedule.AdvanceTo(schedule.now + 16);
  EXPECT_EQ((anna.Ask<S2C_Matching_Enter, C2S_Matching_Enter>(CoopType, 0)->Result()), 0);
}

// For two minutes after the server has matched two players for a duel, it gives both of them only computers as
// opponents. Otherwise, it could match the same two players again and again, and they could give up in turns to collect
// rewards quickly.
TEST_F(Battles, AfterAShortDuelTheNextOpponentIsAComputer) {
  Player anna(*this), bert(*this), cleo(*this);
  // Lets both players search for an opponent. Returns false if they get computers as opponents.
  const auto are_matched_with_each_other = [&](Player& first, Player& second) {
    MatchPlayers(BattleZoneType::RandomDeckMode, first, second);
    schedule.AdvanceTo(schedule.now + 5);
    return !first.Last<S2C_Matching_Complete>()->IsBot();
  };
  const auto ticket =
      std::ranges::find(anna.account->tickets, backend::Id(UserItemType::RandomDeckModeTicket), &backend::Ticket::id);
  const int old_count = ticket->count;
  EXPECT_TRUE(are_matched_with_each_other(anna, bert));
  bert.Send<C2S_User_Battle_ReEnter>(false);  // he gives up instead of returning to the battle
  EXPECT_TRUE(anna.account->feats.history.at(0).won);
  EXPECT_EQ(ticket->count, old_count - 1) << "although she never entered the battle";
  EXPECT_FALSE(are_matched_with_each_other(anna, bert));
  EXPECT_FALSE(are_matched_with_each_other(cleo, anna));
  schedule.AdvanceTo(schedule.now + 120);
  EXPECT_TRUE(are_matched_with_each_other(cleo, anna));
}

// A player who waits for a friend needs no search for opponents. If the server searched every second, it would run
// millions of searches when a test puts the server's clock forward by a year.
TEST_F(Battles, WaitingForAFriendSchedulesNoSearchForOpponents) {
  Player anna(*this);
  anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Friendly), 0);
  EXPECT_EQ(schedule.next_time(), std::numeric_limits<double>::infinity());
}

// If the season pass ends while a player waits for an opponent or partner, the player loses the pass's extra tickets.
// A player who then has no ticket left can still play the battle.
TEST_F(Battles, ATicketThatWasLostWhileWaitingIsNotCharged) {
  Player anna(*this), bert(*this);
  int& coop_tickets = anna.account->tickets.at(1).count;
  anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::Coop_Matching), 0);
  coop_tickets = 0;
  bert.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::Coop_Matching), 0);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Enter>() != nullptr; }));
  EXPECT_EQ(coop_tickets, 0);
}

TEST_F(Battles, APlayerWhoseRewardFailsCanLeaveAndEnterAnotherBattle) {
  Player anna(*this), bert(*this);
  constexpr int MissingItem = 99'999;
  matchmaker.events.bonus = {MissingItem, /*max_per_player=*/5, /*from=*/0, std::numeric_limits<std::int64_t>::max()};
  tests::ExpectFault();
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  bert.Send<C2S_Battle_Zone_Exit>(bert.uaid(), 0);
  anna.Send<C2S_Battle_Zone_Exit>(anna.uaid(), 0);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), 0);
  anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), anna.account->maze_theme + 1, BattleZoneType::PVE);
  EXPECT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Load_Complete>() != nullptr; }));
}

TEST_F(Battles, ABattleEndsWithAResultIfARoundFails) {
  struct Zone : backend::DuelZone {
    using DuelZone::DuelZone;
    List<backend::ZoneUnit> CreateMonsters() override { throw std::runtime_error("an error in the first round"); }
  };
  Player anna(*this);
  Zone zone(1, BattleZoneType::PVP_Matching, 1, 1, {backend::PlayerOf(*anna.account)}, schedule, matchmaker);
  zone.Open();
  zone.BeginLoading(zone.players[0]);
  tests::ExpectFault();
  zone.Handle(
      zone.players[0], *Build<C2S_Battle_Zone_Load_Complete>(anna.uaid()).Read<C2S_Battle_Zone_Load_Complete>());
  EXPECT_TRUE(zone.IsOver());
  EXPECT_TRUE(anna.Last<S2C_Battle_Zone_PVPBattle_Result>());
}

TEST_F(Battles, ABattleContinuesWhenAnAnswerTakesTooLong) {
  const struct {
    std::uint16_t missing;   // id of the message that Bert's client never sends
    std::uint16_t from, to;  // ids of messages that the server sends before and after waiting for `missing`
    double seconds;          // time between `from` and `to`
    BattleZoneType type = BattleZoneType::PVP_Matching;
  } cases[] = {
      {PacketId<C2S_Battle_Zone_Enter>, PacketId<S2C_Battle_Zone_Create>, PacketId<S2C_Battle_Zone_Random_CardDeck>,
          15},
      {PacketId<C2S_Battle_Zone_Enter>, PacketId<S2C_Battle_Zone_Create>, PacketId<S2C_Battle_Zone_Random_CardDeck>, 60,
          BattleZoneType::PVP_Friendly},
      {PacketId<C2S_Battle_Zone_Load_Complete>, PacketId<S2C_Battle_Zone_Enter>,
          PacketId<S2C_Battle_Zone_Random_CardDeck>, 60},
      {PacketId<C2S_Battle_Zone_DrawCard_Effect_Complete>, PacketId<S2C_Battle_Zone_Random_CardDeck>,
          PacketId<S2C_Battle_Zone_DrawCard_Effect_Complete>, 15},
      {PacketId<C2S_Battle_Zone_Skip_Waittime>, PacketId<S2C_Battle_Zone_DrawCard_Effect_Complete>,
          PacketId<S2C_Battle_Zone_Create_Character>, 30},
      {PacketId<C2S_Battle_Zone_CharacterLoad_Complete>, PacketId<S2C_Battle_Zone_Create_Character>,
          PacketId<S2C_Battle_Zone_Battle_Start>, 10},
      {PacketId<C2S_Battle_Zone_Round_End_Complete>, PacketId<S2C_Battle_Zone_Round_Result>,
          PacketId<S2C_Battle_Zone_Change_State>, 30},
      {PacketId<C2S_Battle_Zone_Round_Result_Complete>, PacketId<S2C_Battle_Zone_Round_Result>,
          PacketId<S2C_Battle_Zone_Random_CardDeck>, 5},
  };
  for (const auto& [missing, from, to, seconds, type] : cases) {
    Player anna(*this), bert(*this);
    bert.ids_to_drop = {missing};
    MatchPlayers(type, anna, bert);
    ASSERT_TRUE(RunUntil([&] { return anna.All<S2C_Battle_Zone_Random_CardDeck>().size() == 2; })) << missing;
    EXPECT_NEAR(anna.SecondsBetween(from, to), seconds, 0.01) << missing;
    for (Player* const player : {&anna, &bert}) {
      matchmaker.Leave(player->uaid());
      players.erase(player->uaid());
    }
  }
}

// A locked phone keeps its connection, but answers nothing. The opponent must not wait for it in each round.
TEST_F(Battles, TheOpponentOfALockedPhoneWaitsOnlyOnce) {
  Player anna(*this), bert(*this);
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Round_Result>() != nullptr; }));
  players.erase(bert.uaid());  // from now on, his client gets and sends nothing
  ASSERT_TRUE(RunUntil([&] { return anna.All<S2C_Battle_Zone_Random_CardDeck>().size() == 2; }));
  const double drawn_at = schedule.now;
  anna.received.clear();
  anna.arrival_times.clear();
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Random_CardDeck>() != nullptr; }));
  EXPECT_NEAR(anna.arrival_times[0] - drawn_at, 15, 0.01)
      << "if his client is only slow, it needs this time before he can place cards";
  EXPECT_NEAR(anna.SecondsBetween(
                  PacketId<S2C_Battle_Zone_DrawCard_Effect_Complete>, PacketId<S2C_Battle_Zone_Create_Character>),
      30, 0.01)
      << "Bert can still return and place cards";
  EXPECT_NEAR(
      anna.SecondsBetween(PacketId<S2C_Battle_Zone_Round_Result>, PacketId<S2C_Battle_Zone_Random_CardDeck>), 0, 0.01);
}

TEST_F(Battles, AFightWithoutUnitsEndsAtOnce) {
  Player anna(*this), bert(*this);
  anna.on_placing = bert.on_placing = [] {};
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Battle_End>() != nullptr; }));
  // The players have 30 seconds for placing cards. Then clients show the empty board for 1 second.
  EXPECT_LE(anna.SecondsBetween(PacketId<S2C_Battle_Zone_Change_State>, PacketId<S2C_Battle_Zone_Battle_End>), 31.1);
}

// On a slow connection, cards that are placed at the last moment reach the server after its countdown has ended. The
// server waits for them, but for at most 3 seconds.
TEST_F(Battles, TheLastCardsOfASlowConnectionAreAccepted) {
  const struct {
    int latency;              // milliseconds, as the client reports it; a negative value counts as 0
    double card_delay;        // seconds from the end of the server's countdown until Bert's cards arrive
    double fight_delay;       // seconds from the end of the server's countdown until the fight begins
    bool skips_rest = false;  // whether Bert also asks to skip the rest of the time, as Anna does at once
  } cases[] = {{0, 0.1, 0}, {800, 1.5, 1.6}, {800, 1.5, 1.5, true}, {1'000'000, 2.9, 3}, {-1'000, 0.1, 0}};
  for (const auto& [latency, card_delay, fight_delay, skips_rest] : cases) {
    Player anna(*this), bert(*this);
    engine::Object callback_owner;
    anna.on_placing = [&] { anna.Send<C2S_Battle_Zone_Skip_Waittime>(anna.uaid(), true); };
    bert.on_placing = [&] {
      bert.Send<C2S_Time_Sync>(0, latency);
      schedule.After(30 + card_delay, {&callback_owner, [&] {
        bert.PlaceCharacters();
        if (skips_rest) bert.Send<C2S_Battle_Zone_Skip_Waittime>(bert.uaid(), true);
      }});
    };
    MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
    ASSERT_TRUE(
        RunUntil([&] { return bert.Last<S2C_Battle_Zone_Card_Swap>() && anna.Last<S2C_Battle_Zone_Battle_End>(); }));
    // If the fight begins without a delay, Bert's cards come too late for it.
    EXPECT_EQ(anna.All<S2C_Battle_Zone_Create_Character>()[0]->CreateCharacterInfos().empty(), fight_delay == 0)
        << latency;
    EXPECT_NEAR(anna.SecondsBetween(
                    PacketId<S2C_Battle_Zone_DrawCard_Effect_Complete>, PacketId<S2C_Battle_Zone_Create_Character>),
        30 + fight_delay, 0.01)
        << latency;
    for (Player* const player : {&anna, &bert}) {
      matchmaker.Leave(player->uaid());
      players.erase(player->uaid());
    }
  }
}

// A player who reconnects gets the current state of the round, and can play the battle to its end.
TEST_F(Battles, PlayersCanReturnInEachState) {
  using enum BattleGameState;
  const std::pair<BattleGameState, bool> cases[] = {
      {Wait, false}, {Wait, true}, {Play, false}, {Play, true}, {RoundEnd, false}, {RoundEnd, true}};
  for (const auto& [state, has_only_slept] : cases) {
    Player anna(*this), bert(*this);
    MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
    if (state == BattleGameState::Wait)
      for (Player* const player : {&anna, &bert}) player->on_placing = [player] { player->PlaceCharacters(); };
    if (state == BattleGameState::RoundEnd) anna.ids_to_drop = {PacketId<C2S_Battle_Zone_Round_End_Complete>};
    const auto has_reached_state = [&] {
      if (state == BattleGameState::Wait) return bert.Last<S2C_Battle_Zone_Card_Swap>() != nullptr;
      if (state == BattleGameState::Play) return bert.All<S2C_Battle_Zone_Character_Damage>().size() > 3;
      return bert.Last<S2C_Battle_Zone_Battle_End>() != nullptr;
    };
    ASSERT_TRUE(RunUntil(has_reached_state));
    if (state == BattleGameState::Wait) bert.Send<C2S_Battle_Zone_Skip_Waittime>(bert.uaid(), true);
    if (!has_only_slept) matchmaker.Leave(bert.uaid());
    bert.unanswered.clear();
    bert.received.clear();
    bert.arrival_times.clear();
    if (has_only_slept) {  // the client is still in the battle, but asks for the present state
      bert.Send<C2S_Battle_Zone_Load_Complete>(bert.uaid());
    } else {
      const int battle_id = matchmaker.UnfinishedBattleId(bert.uaid());
      ASSERT_NE(battle_id, 0);
      bert.Send<C2S_Battle_Zone_ReEnter>(bert.uaid(), battle_id, 0);
    }
    ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_Round_Info>() != nullptr; }));
    const auto info = bert.Last<S2C_Battle_Zone_Round_Info>();
    EXPECT_EQ(info->State(), state);
    EXPECT_FALSE(info->BattleCards().empty());
    EXPECT_EQ(info->EnemyBattleCards().empty(), state == BattleGameState::Wait);  // hidden while cards are placed
    EXPECT_EQ(bert.Last<S2C_Battle_Zone_Enter_Character>() != nullptr, state == BattleGameState::Play);
    if (state == BattleGameState::Wait) {
      ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_Skip_Waittime>() != nullptr; }));
      for (Player* const player : {&anna, &bert})
        EXPECT_EQ(player->Last<S2C_Battle_Zone_Skip_Waittime>()->WantSkip(), has_only_slept)
            << "a player who returns may want to place more cards";
      EXPECT_EQ(bert.Last<S2C_Battle_Zone_Skip_Waittime>()->Result() != 0, has_only_slept)
          << "with the result 0, his own skip button would stay off";
    }
    anna.ids_to_drop.clear();
    anna.on_placing = [&] { anna.Send<C2S_Battle_Zone_Skip_Waittime>(anna.uaid(), true); };
    bert.on_placing = [&] { bert.Send<C2S_Battle_Zone_Skip_Waittime>(bert.uaid(), true); };
    ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Exit>() && bert.Last<S2C_Battle_Zone_Exit>(); }));
    if (state == BattleGameState::RoundEnd)
      EXPECT_LT(
          bert.SecondsBetween(PacketId<S2C_Battle_Zone_Change_State>, PacketId<S2C_Battle_Zone_Random_CardDeck>), 1)
          << "Bert's client has already reported that its board is clear, so the server must not wait";
    for (Player* const player : {&anna, &bert}) players.erase(player->uaid());
  }
}

TEST_F(Battles, ComputersWithEqualTrophiesTakeTurnsAsOpponents) {
  Player anna(*this);
  const auto next_opponent = [&] {
    anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Matching), 0);
    matchmaker.MatchWithComputers();
    anna.Send<C2S_User_Battle_ReEnter>(false);  // she gives up, and so stays at 0 trophies
    return anna.Last<S2C_Matching_Complete>()->Enemy();
  };
  const std::string first = next_opponent(), second = next_opponent(), third = next_opponent();
  EXPECT_EQ(std::set({first, second, third}).size(), 3);
  EXPECT_EQ(next_opponent(), first);
}

// If a player loses the connection during a duel against a computer, or doesn't enter the duel, the countdown for
// placing cards stops for up to a minute. After that, the duel goes on without the player.
TEST_F(Battles, ADuelAgainstAComputerWaitsAMinuteForItsPlayer) {
  Player anna(*this);
  anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Matching), 0);
  matchmaker.MatchWithComputers();
  anna.on_placing = [] {};
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_DrawCard_Effect_Complete>() != nullptr; }));
  PassTime(5);
  const int battle_id = matchmaker.UnfinishedBattleId(anna.uaid());
  matchmaker.Leave(anna.uaid());
  PassTime(59);
  anna.Send<C2S_Battle_Zone_ReEnter>(anna.uaid(), battle_id, 0);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Round_Info>() != nullptr; }));
  const auto info = anna.Last<S2C_Battle_Zone_Round_Info>();
  EXPECT_EQ(info->Round(), 1);
  EXPECT_NEAR(info->RemainStateLimitTime(), info->StateLimitTime() - 5, 0.01);

  matchmaker.Leave(anna.uaid());
  PassTime(59);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), battle_id);
  PassTime(2);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), 0) << "the battle went on, and she lost it without units";

  // Anna locks her phone while she waits for an opponent. The duel begins 15 seconds after the match.
  anna.ids_to_drop = {PacketId<C2S_Battle_Zone_Enter>};
  anna.Send<C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Matching), 0);
  matchmaker.MatchWithComputers();
  PassTime(15 + 59);
  EXPECT_NE(matchmaker.UnfinishedBattleId(anna.uaid()), 0);
  PassTime(2);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), 0);
}

TEST_F(Battles, ACoopPlayerCanReturnAfterThePartnerHasGivenUp) {
  Player anna(*this), bert(*this);
  anna.on_placing = bert.on_placing = [] {};
  MatchPlayers(BattleZoneType::Coop_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_DrawCard_Effect_Complete>() != nullptr; }));
  const int battle_id = matchmaker.UnfinishedBattleId(anna.uaid());
  matchmaker.Leave(anna.uaid());
  anna.unanswered.clear();
  bert.Send<C2S_Battle_Zone_Giveup>(0);
  PassTime(59);
  anna.Send<C2S_Battle_Zone_ReEnter>(anna.uaid(), battle_id, 0);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Round_Info>() != nullptr; }));
  const auto round = anna.Last<S2C_Battle_Zone_Round_Info>();
  EXPECT_EQ(round->State(), BattleGameState::Wait);
  EXPECT_FALSE(round->EnemyBattleCards().empty())
      << "in co-op, this list contains the partner's cards, which a computer now places for Bert";
}

TEST_F(Battles, NobodyBeginsACoopBattleAlone) {
  // Bert's phone is locked during the search for a partner, while he draws the first cards, or afterwards.
  for (const auto first_missing_packet : {PacketId<C2S_Battle_Zone_Enter>,
           PacketId<C2S_Battle_Zone_DrawCard_Effect_Complete>, PacketId<C2S_Battle_Zone_Card_Swap>}) {
    Player anna(*this), bert(*this);
    bert.on_placing = [] {};
    bert.ids_to_drop = {first_missing_packet};
    MatchPlayers(BattleZoneType::Coop_Matching, anna, bert);
    ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Battle_Start>() != nullptr; }));
    const auto units = anna.Last<S2C_Battle_Zone_Create_Character>()->CreateCharacterInfos();
    EXPECT_TRUE(std::ranges::any_of(units, [&](const auto* unit) { return unit->UAID() == bert.uaid(); }))
        << first_missing_packet;
    for (Player* const player : {&anna, &bert}) {
      matchmaker.Leave(player->uaid());
      players.erase(player->uaid());
    }
  }
}

TEST_F(Battles, OnlyAWinOrACompletedRoundGivesSeasonPassPoints) {
  constexpr int PassPoints = 13;
  for (const size_t completed_rounds : {0u, 1u}) {
    Player anna(*this), bert(*this);
    MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
    ASSERT_TRUE(RunUntil([&] { return anna.All<S2C_Battle_Zone_Random_CardDeck>().size() > completed_rounds; }));
    anna.Send<C2S_Battle_Zone_Giveup>(0);
    ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_PVPBattle_Result>() != nullptr; }));
    const auto count_rewards = [&](const Player& player) {
      const auto result = player.Last<S2C_Battle_Zone_PVPBattle_Result>();
      return std::ranges::count(result->RewardItems(), PassPoints, &ItemInfo::ItemID);
    };
    EXPECT_EQ(count_rewards(anna), completed_rounds > 0 ? 1 : 0);
    EXPECT_EQ(count_rewards(bert), 1) << "he has won";
  }
}

TEST_F(Battles, APlayerWhoLoadsWhileTheBattleEndsGetsTheResult) {
  Player anna(*this), bert(*this);
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_Random_CardDeck>() != nullptr; }));
  matchmaker.Leave(bert.uaid());
  bert.unanswered.clear();
  bert.ids_to_drop = {PacketId<C2S_Battle_Zone_Load_Complete>};
  bert.Send<C2S_Battle_Zone_ReEnter>(bert.uaid(), matchmaker.UnfinishedBattleId(bert.uaid()), 0);
  anna.Send<C2S_Battle_Zone_Giveup>(0);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Exit>() != nullptr; }));
  bert.ids_to_drop.clear();
  bert.Send<C2S_Battle_Zone_Load_Complete>(bert.uaid());
  ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_PVPBattle_Result>() != nullptr; }));
}

// A client gets the life points of both players when it begins to load the battle. If a round ends before the client
// has loaded everything, the server must send the new life points.
TEST_F(Battles, APlayerWhoLoadsWhileARoundEndsGetsTheNewLifePoints) {
  Player anna(*this), bert(*this);
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_Random_CardDeck>() != nullptr; }));
  matchmaker.Leave(bert.uaid());  // before he has placed units, so he loses the round
  bert.unanswered.clear();
  bert.ids_to_drop = {PacketId<C2S_Battle_Zone_Load_Complete>};
  bert.Send<C2S_Battle_Zone_ReEnter>(bert.uaid(), matchmaker.UnfinishedBattleId(bert.uaid()), 0);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Round_Result>() != nullptr; }));
  const auto life_points = [](const Player& player) {
    const auto result = player.Last<S2C_Battle_Zone_Round_Result>();
    return result ? std::pair(
                        result->BattleRoundResult()[0]->BattleEnergy(), result->BattleRoundResult()[1]->BattleEnergy())
                  : std::pair(0, 0);
  };
  bert.ids_to_drop.clear();
  bert.Send<C2S_Battle_Zone_Load_Complete>(bert.uaid());
  EXPECT_EQ(life_points(bert), life_points(anna));
}

// Usually, the server sends the winnings when the player closes the battle's result. A player who has left the battle
// can't close the result. So the server must send this player's winnings as soon as the battle ends.
TEST_F(Battles, APlayerWhoHasLeftGetsTheWinningsAtOnce) {
  Player anna(*this), bert(*this);
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return bert.Last<S2C_Battle_Zone_Random_CardDeck>() != nullptr; }));
  matchmaker.Leave(bert.uaid());
  EXPECT_FALSE(bert.Last<S2C_User_Data_Changed>());
  anna.Send<C2S_Battle_Zone_Giveup>(0);
  EXPECT_TRUE(bert.Last<S2C_User_Data_Changed>());
}

TEST_F(Battles, CoopEndsWithTheFirstLostRoundAndCountsTheWonRounds) {
  Player anna(*this), bert(*this), carl(*this), dora(*this);
  constexpr int LostRound = 4;
  for (Player* const player : {&anna, &bert, &carl, &dora}) {
    for (backend::Card& card : player->account->cards) card.level = 15;
    player->on_placing = [player] {
      const int round = player->Last<S2C_Battle_Zone_Change_State>()->Round();
      const int first_cell = player->location == BattleLocationType::South ? 0 : 30;
      if (round == 1)
        for (const auto& [slot, card] : std::map(player->hand))
          if (TBL::CARDDATA_TABLE::FindById(card)->CardType == E_CARDTYPE::Character)
            player->Send<C2S_Battle_Zone_Card_Swap>(
                player->uaid(), CardSlotType::Battle, first_cell + slot, CardSlotType::Deck, slot);
      if (round == LostRound)  // without units, the players lose
        for (int cell = first_cell; cell < first_cell + 10; ++cell)
          player->Send<C2S_Battle_Zone_Card_Delete>(player->uaid(), CardSlotType::Battle, cell);
      player->Send<C2S_Battle_Zone_Skip_Waittime>(player->uaid(), true);
    };
  }
  MatchPlayers(BattleZoneType::Coop_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Exit>() && bert.Last<S2C_Battle_Zone_Exit>(); }));
  const auto result = anna.Last<S2C_Battle_Zone_Battle_Result>();
  EXPECT_FALSE(result->BattleWin());
  EXPECT_EQ(result->NMaxCoopRound(), LostRound - 1);
  EXPECT_EQ(anna.All<S2C_Battle_Zone_RewardBattleRound>().size(), LostRound - 1u);
  EXPECT_EQ(anna.Last<S2C_Battle_Zone_Round_Result>()->BattleRoundResult()[0]->BattleDamage(), 1000);
  EXPECT_LE(anna.SecondsBetween(PacketId<S2C_Battle_Zone_Card_Delete>, PacketId<S2C_Battle_Zone_Battle_End>), 1.1)
      << "a fight without units ends at once";
  EXPECT_FALSE(anna.All<S2C_Battle_Zone_Card_Changed>().empty());
  EXPECT_EQ(anna.account->feats.exchangeable_coop_rounds, LostRound - 1);

  // The server usually adds each won round to the account at once. But while a player is in the lobby, the client can't
  // update the number of won rounds that the lobby shows. So the server adds the rounds of this player later: when the
  // player returns to the battle or gives up.
  MatchPlayers(BattleZoneType::Coop_Matching, carl, dora);
  ASSERT_TRUE(RunUntil([&] { return dora.Last<S2C_Battle_Zone_RewardBattleRound>() != nullptr; }));
  matchmaker.Leave(dora.uaid());
  const int& rounds_in_account = dora.account->feats.exchangeable_coop_rounds;
  EXPECT_EQ(rounds_in_account, 1);
  const int battle_id = matchmaker.UnfinishedBattleId(dora.uaid());
  matchmaker.OnSignIn(dora.uaid());  // she is in the lobby now
  ASSERT_TRUE(RunUntil([&] { return carl.All<S2C_Battle_Zone_RewardBattleRound>().size() == 2; }));
  EXPECT_EQ(rounds_in_account, 1) << "the lobby still shows this number";
  dora.Send<C2S_Battle_Zone_ReEnter>(dora.uaid(), battle_id, 0);
  EXPECT_EQ(rounds_in_account, 2);
  ASSERT_TRUE(RunUntil([&] { return dora.Last<S2C_Battle_Zone_Round_Info>() != nullptr; }));
  matchmaker.Leave(dora.uaid());
  matchmaker.OnSignIn(dora.uaid());
  ASSERT_TRUE(RunUntil([&] { return carl.All<S2C_Battle_Zone_RewardBattleRound>().size() == 3; }));
  dora.Send<C2S_User_Battle_ReEnter>(false);  // she gives up instead of returning to the battle
  EXPECT_EQ(rounds_in_account, 3);
  const auto result_for_lobby = dora.Last<S2C_Battle_Zone_Battle_Result>();
  ASSERT_TRUE(result_for_lobby) << "the lobby must show the new number";
  EXPECT_EQ(result_for_lobby->NCoopRewardCount(), 3);
  carl.Send<C2S_Battle_Zone_Giveup>(0);
  ASSERT_TRUE(RunUntil([&] { return carl.Last<S2C_Battle_Zone_Battle_Result>() != nullptr; }));
  EXPECT_EQ(carl.Last<S2C_Battle_Zone_Battle_Result>()->NCoopRewardCount(), 3) << "the fourth round was not won";
}

TEST_F(Battles, AMazeStageIsLockedUntilTheStageBeforeItIsWon) {
  Player anna(*this);
  const int second_stage = anna.account->maze_theme + 2;
  const auto answer =
      anna.Ask<S2C_Battle_Zone_Create, C2S_Battle_Zone_Create>(anna.uaid(), second_stage, BattleZoneType::PVE);
  EXPECT_NE(answer->Result(), 0);
  EXPECT_EQ(anna.account->tickets[0].count, anna.account->tickets[0].daily_count) << "the refused battle costs nothing";
}

TEST_F(Battles, ALostMazeRoundIsFoughtAgain) {
  Player anna(*this);
  const int stage = anna.account->maze_theme + 1;  // the theme's first stage
  engine::List<int> rounds;
  anna.on_fight = [&] {
    rounds.push_back(anna.Last<S2C_Battle_Zone_Change_State>()->Round());
    const auto counts = anna.Last<S2C_Battle_Zone_Character_GenderInfo>();
    EXPECT_EQ(counts->RedTeamManCount() + counts->RedTeamWomanCount(),
        anna.Last<S2C_Battle_Zone_Create_Character>()->CreateCharacterInfos().size());
    const bool loses = rounds.size() == 2;  // only the second fight
    anna.Send<C2S_Battle_Zone_Pve_Round_End>(anna.uaid(), loses ? BattleTeamType::Blue : BattleTeamType::Red,
        /*Draw=*/false, /*Perfect=*/false, /*LiveCharacterCount=*/1);
  };
  anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), stage, BattleZoneType::PVE);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Exit>() != nullptr; }));
  ASSERT_GE(rounds.size(), 3u);
  EXPECT_EQ(rounds[1], 2);
  EXPECT_EQ(rounds[2], 2);
  const auto result = anna.Last<S2C_Battle_Zone_Battle_Result>();
  EXPECT_TRUE(result->BattleWin());
  EXPECT_EQ(result->NClearedMazeID(), stage);
  EXPECT_GT(anna.All<S2C_Battle_Zone_Round_Result>()[0]->NPVERoundBattleDamage(), 0);
  EXPECT_EQ(anna.account->mazes[0].highest_stage, stage);
  EXPECT_EQ(anna.account->tickets[0].count, anna.account->tickets[0].daily_count - 1);
}

// Usually, the server sends the monsters when the client reports that it has shown the drawn cards. If this report does
// not arrive, the server must send the monsters before the fight begins.
TEST_F(Battles, MonstersAreSentBeforeTheFightEvenIfThePlayerCouldNotPlaceCards) {
  Player anna(*this);
  anna.ids_to_drop = {PacketId<C2S_Battle_Zone_DrawCard_Effect_Complete>};
  anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), anna.account->maze_theme + 1, BattleZoneType::PVE);
  ASSERT_TRUE(RunUntil([&] { return anna.All<S2C_Battle_Zone_Create_Character>().size() == 2; }));
  EXPECT_TRUE(anna.All<S2C_Battle_Zone_Create_Character>()[0]->CreateCharacterInfos()[0]->Monster());
}

TEST_F(Battles, AMazeWaitsTenMinutesForItsPlayer) {
  Player anna(*this);
  anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), anna.account->maze_theme + 1, BattleZoneType::PVE);
  const auto is_fighting = [&] {
    const auto state = anna.Last<S2C_Battle_Zone_Change_State>();
    return state && state->State() == BattleGameState::Play && anna.unanswered.empty();
  };
  ASSERT_TRUE(RunUntil(is_fighting));
  const int battle_id = matchmaker.UnfinishedBattleId(anna.uaid());
  matchmaker.Leave(anna.uaid());
  PassTime(500);
  anna.received.clear();
  anna.arrival_times.clear();
  anna.Send<C2S_Battle_Zone_ReEnter>(anna.uaid(), battle_id, 0);
  ASSERT_TRUE(RunUntil([&] { return anna.All<S2C_Battle_Zone_Enter_Character>().size() == 2; }));
  EXPECT_TRUE(anna.Last<S2C_Battle_Zone_Character_GenderInfo>())
      << "the effects of some cards depend on the numbers of men and women";
  EXPECT_TRUE(anna.All<S2C_Battle_Zone_Enter_Character>()[0]->CharacterInfos()[0]->CreateCharacterInfo()->Monster());
  EXPECT_EQ(anna.Last<S2C_Battle_Zone_Round_Info>()->State(), BattleGameState::Play);
  EXPECT_EQ(anna.Last<S2C_Battle_Zone_Round_Info>()->CurPlayTime(), 0) << "the client starts the fight again";
  PassTime(500);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), battle_id) << "the player has returned";

  matchmaker.Leave(anna.uaid());
  PassTime(599);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), battle_id);
  PassTime(2);
  EXPECT_EQ(matchmaker.UnfinishedBattleId(anna.uaid()), 0);
  EXPECT_TRUE(anna.account->mazes.empty());
}

TEST_F(Battles, ARestartReturnsTheTicketsOfUnfinishedBattles) {
  // With an extra ticket, the player still has the full daily number of tickets after paying for the battle. So the
  // daily refill adds none.
  for (const int extra_tickets : {0, 1}) {
    Player anna(*this);
    backend::Ticket& ticket = anna.account->tickets[0];
    ticket.count += extra_tickets;
    const int old_count = ticket.count;
    const auto enter_battle = [&] {
      anna.Send<C2S_Battle_Zone_Create>(anna.uaid(), anna.account->maze_theme + 1, BattleZoneType::PVE);
      return RunUntil([&] { return ticket.count < old_count; });
    };
    ASSERT_TRUE(enter_battle());
    for (int restarts = 0; restarts < 2; ++restarts) {
      backend::Matchmaker(accounts, schedule, nullptr);  // its constructor gives the tickets back
      EXPECT_EQ(ticket.count, old_count);
    }
    ASSERT_TRUE(enter_battle());
    backend::BeginDay(*anna.account, anna.account->last_day + backend::DaySeconds);
    backend::Matchmaker(accounts, schedule, nullptr);
    EXPECT_EQ(ticket.count, old_count) << "the ticket comes back only once: from the daily refill or from the restart";
    players.erase(anna.uaid());
  }
}

// A trap kills the only monster. The server doesn't know whose trap it was, so it has rules to choose the player who
// gets the reward. The comment on each of the `cases` below says who this is.
TEST_F(Battles, AMonsterKilledByATrapInCoopRewardsOnePlayer) {
  constexpr int Fighter = 1001000, Monster = 5001000, Trap = 3990000, Kill = 999001;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      fmt::format(R"([{{"ID": {}, "ActionType": {}, "ActionValue": 1000000, "TargetRangeType": {}}}])", Kill,
          static_cast<int>(E_ACTIONTYPE::Damage), static_cast<int>(E_TARGETRANGETYPE::AllEnemyTeams)));
  struct Zone : backend::CoopZone {
    using CoopZone::CoopZone;
    int monster_cell = 0;
    List<backend::ZoneUnit> CreateMonsters() override {
      backend::ZoneUnit monster = backend::MonsterOf(monster_cell, {Monster, 1, 1});
      monster.id = NextUnitId();
      monster.hp = monster.max_hp = 100'000;
      return {monster};
    }
  };
  const struct {
    float trap_time;  // seconds until the traps act
    List<size_t> trap_owners;
    int monster_cell;  // the first player's half of the board has the cells 0 to 19
    size_t rewarded_player;
  } cases[] = {
      {6, {1}, 22, 0},     // the player whose unit has hit the monster
      {0, {1}, 17, 1},     // the only player who has traps
      {0, {0, 1}, 17, 0},  // if both have traps: the player on whose half the monster dies, here the first
      {0, {0, 1}, 22, 1},  // the same rule, but here it is the second player
  };
  int trap = Trap;
  for (const auto& [trap_time, trap_owners, monster_cell, rewarded_player] : cases) {
    trap += 1000;  // a new id, since LoadFromJson can't replace the rows of the previous case
    TBL::TRAPCOMMONDATA_TABLE::LoadFromJson(fmt::format(R"([{{"ID": {}, "TrapActiveDurationType": 1}}])", trap));
    TBL::TRAPGRADEDATA_TABLE::LoadFromJson(fmt::format(
        R"([{{"ID": {}, "TrapEnableTime": {}, "TrapActionList": [{}]}}])", TBL::GradeKey(trap, 1), trap_time, Kill));
    backend::ZonePlayer first, second;  // both are computers, because their uaids are negative
    first.uaid = -1;
    first.deck = {{Fighter, 1, 1}};
    second.uaid = -2;
    Zone zone(1, BattleZoneType::Coop_Matching, /*map=*/11, /*board_layout=*/11, {first, second}, schedule, matchmaker);
    zone.monster_cell = monster_cell;
    for (const size_t owner : trap_owners)
      zone.players[owner].traps = {{static_cast<int>(owner) + 1, {trap, 1, 1}, /*cell=*/0}};
    zone.Open();
    while (zone.round() == 1 && !zone.IsOver()) schedule.RunNext();
    for (const size_t player : {0u, 1u})
      EXPECT_EQ(zone.players[player].deeds[backend::Deed::KillMonster], player == rewarded_player)
          << trap_time << " " << monster_cell;
  }
}

// A trap glues the monster three times, but this only renews the first buff. If the server stored a new buff each time,
// a player who returns to the battle would see the monster glued until the end of the fight.
TEST_F(Battles, ABuffThatIsRenewedStaysASingleBuff) {
  constexpr int Fighter = 1001000, Monster = 5001000, GlueTrap = 3001000, Glued = 7000, MonsterId = 2;
  backend::ZonePlayer player;
  player.uaid = 1;
  player.team = BattleTeamType::Red;
  player.traps = {{1, {GlueTrap, 1, 1}, /*cell=*/37}};
  List<backend::ZoneUnit> units{
      backend::UnitOf(player, 2, {{Fighter, 5, 15}, {}}), backend::MonsterOf(37, {Monster, 1, 1})};
  units[0].id = 1;
  units[1].id = MonsterId;
  units[1].hp = units[1].max_hp = 100'000;
  backend::ZoneFight fight(units, {player}, /*board_layout=*/1, /*is_blue_first=*/false);
  const List<int>& buffs = fight.Find(MonsterId)->buffs;
  std::set<std::ptrdiff_t> counts;
  constexpr float GlueEndTime = 9;            // seconds
  const backend::ZoneUnit* fallen = nullptr;  // set by TakeNextEvent, but not needed here
  while (fight.next_time() && *fight.next_time() < GlueEndTime) {
    fight.TakeNextEvent(fallen);
    counts.insert(std::ranges::count(buffs, Glued));
  }
  EXPECT_EQ(counts, (std::set<std::ptrdiff_t>{0, 1}));
  EXPECT_EQ(std::ranges::count(buffs, Glued), 0);
}

// The server sends the progress of quests when the player closes the battle's result. The message must contain the
// progress at that time, not the progress at the end of the battle.
TEST_F(Battles, QuestProgressIsUpToDateWhenItIsSent) {
  Player anna(*this);
  backend::Account& account = *anna.account;
  const auto& quests = TBL::QUESTDATA_TABLE::RowsRef();
  // A quest that counts all duels, whether they are won or lost.
  const auto fight_quest = *std::ranges::find_if(quests,
      [](const auto& quest) { return quest->QuestType == 1 && quest->QuestMode <= 1 && quest->QuestTarget == 0; });
  account.quests.slots = {{fight_quest->QuestID, static_cast<int>(QuestState::Doing)}};
  backend::DuelZone zone(1, BattleZoneType::PVP_Matching, 1, 1, {backend::PlayerOf(account)}, schedule, matchmaker);
  const backend::Winnings won = CreditBattle(account, zone, zone.players[0], {}, zone.created_at);
  account.quests.slots[0].count = 77;
  EXPECT_EQ(
      won.build_progress_messages().at(0).Read<S2C_User_Quest_UpdateQuest>()->StQuestInfo()->NCompleteCount(), 77);
}

TEST_F(Battles, EachQuestCountsTheKindsOfBattlesThatItNames) {
  enum { FightDuels = 1, CombineCardsInBattle = 4, FightInEvents = 20 };  // ids in QUESTDATA
  const std::pair<BattleZoneType, std::set<int>> cases[] = {
      {BattleZoneType::PVP_Matching, {FightDuels, CombineCardsInBattle}},
      {BattleZoneType::PVP_Friendly, {CombineCardsInBattle}},
      {BattleZoneType::MirrorMode, {CombineCardsInBattle, FightInEvents}},
  };
  for (const auto& [type, expected] : cases) {
    Player anna(*this);
    List<backend::Quest>& quests = anna.account->quests.slots;
    quests.clear();
    for (const int id : {FightDuels, CombineCardsInBattle, FightInEvents})
      quests.push_back({id, static_cast<int>(QuestState::Doing)});
    backend::DuelZone zone(1, type, 1, 1, {backend::PlayerOf(*anna.account)}, schedule, matchmaker);
    zone.players[0].deeds[backend::Deed::CombineCards] = 1;
    CreditBattle(*anna.account, zone, zone.players[0], {}, zone.created_at);
    std::set<int> counted;
    for (const backend::Quest& quest : quests)
      if (quest.count > 0) counted.insert(quest.id);
    EXPECT_EQ(counted, expected) << static_cast<int>(type);
  }
}

TEST_F(Battles, TicketsThatArriveWhileTheResultIsOpenStayVisible) {
  Player anna(*this), bert(*this);
  constexpr int MazeTicket = 202;
  matchmaker.events.bonus = {MazeTicket, /*max_per_player=*/1, /*from=*/0, std::numeric_limits<std::int64_t>::max()};
  MatchPlayers(BattleZoneType::PVP_Matching, anna, bert);
  ASSERT_TRUE(RunUntil([&] { return anna.Last<S2C_Battle_Zone_Random_CardDeck>() != nullptr; }));
  int& tickets = anna.account->tickets.at(0).count;
  tickets = 0;
  bert.Send<C2S_Battle_Zone_Giveup>(0);
  ASSERT_EQ(tickets, 1) << "the bonus item of the event";
  tickets += 3;  // a gift
  anna.Send<C2S_Battle_Zone_Exit>();
  EXPECT_EQ(anna.Last<S2C_User_Ticket_Update>()->StTicketInfoList()[0]->NCount(), tickets);
}

TEST_F(Battles, ANewQuestSlotHasTheSameStateInOldAndNewAccounts) {
  Player anna(*this);
  List<backend::Quest>& slots = anna.account->quests.slots;
  const auto states = [&] {
    List<int> all;
    for (const backend::Quest& quest : slots) all.push_back(quest.state);
    return all;
  };
  const List<int> states_of_new_account = states();
  slots.resize(1);  // as if the table QUESTSLOTDATA had only one row until today
  backend::BeginDay(*anna.account, anna.account->last_day + backend::DaySeconds);
  EXPECT_EQ(states(), states_of_new_account);
}

// Adds the outcomes of several duels to the same account, one after the other, during a bonus event.
TEST_F(Battles, EachKindOfDuelGivesItsRewards) {
  Player anna(*this);
  backend::Account& account = *anna.account;
  account.packs.assign(4, {});  // four free slots
  constexpr int Jewels = 2;
  backend::Events events;
  events.bonus = {.item = Jewels, .max_per_player = 1, .from = 0, .to = std::numeric_limits<std::int64_t>::max()};
  const auto credit_duel = [&](BattleZoneType type, bool wins, int seconds = 0) {
    const auto opponent = TBL::EVENTMODEAIDATA_TABLE::RowsRef()[0];
    backend::DuelZone zone(
        1, type, 1, 1, {backend::PlayerOf(account), backend::ComputerOf(*opponent)}, schedule, matchmaker);
    zone.winner = wins ? BattleTeamType::Red : BattleTeamType::Blue;
    return CreditBattle(account, zone, zone.players[0], events, zone.created_at + seconds);
  };
  // Returns the message's field NRewardID. In a death match, this field contains the number of wins in a row. In other
  // modes, it contains the id of the reward for the next win.
  const auto reward_id_field = [](const backend::Winnings& won) {
    for (const Packet& packet : won.later_messages)
      if (const auto message = packet.Read<S2C_User_EventMode_Update>()) return message->StEventModeInfo()->NRewardID();
    return -1;
  };

  EXPECT_TRUE(credit_duel(BattleZoneType::PVP_Friendly, true).items.empty());
  EXPECT_EQ(account.Count(Trophy), 0);
  for (int wins = 0; wins < 5; ++wins)
    EXPECT_EQ(credit_duel(BattleZoneType::PVP_Matching, true).bonus_items.size(), wins == 0) << wins;
  EXPECT_EQ(account.Count(Trophy), 250);
  EXPECT_EQ(account.player_class, TBL::ClassOfTrophies(250));
  EXPECT_EQ(std::ranges::count(account.packs, 0, &backend::CardPack::id), 0);  // all slots are full
  credit_duel(BattleZoneType::PVP_Matching, false);
  EXPECT_EQ(account.Count(Trophy), 240);

  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::DeathMatchMode, true)), 1);
  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::DeathMatchMode, true)), 2);
  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::DeathMatchMode, false)), 0);
  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::MirrorMode, true)), 4);  // rewards 2 and 4 take turns
  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::MirrorMode, true)), 2);
  constexpr int MirrorEvent = 4;  // id in EVENTMODEDATA
  events.times_set_by_testers[MirrorEvent] = {0, static_cast<std::int64_t>(schedule.now) + 1};
  EXPECT_EQ(reward_id_field(credit_duel(BattleZoneType::MirrorMode, true, 60)), 4)
      << "the win counts, although the event has ended during the duel";
  const int first_opponent = backend::NextTrialLevel(account, 1)->EventAI_ID;
  credit_duel(BattleZoneType::AIEventMode, false);
  EXPECT_EQ(account.feats.history[0].stage_or_opponent, first_opponent)
      << "for AIEventMode, `stage_or_opponent` is the opponent's id";
  EXPECT_EQ(backend::NextTrialLevel(account, 1)->EventAI_ID, first_opponent);
  credit_duel(BattleZoneType::AIEventMode, true);
  EXPECT_EQ(backend::NextTrialLevel(account, 1)->EventAI_ID, first_opponent + 1);

  constexpr int MazeTicket = 202;
  events.bonus.item = MazeTicket;
  events.bonus.from = 1;  // a new start time makes this another event, in which Anna has got no item yet
  events.bonus.to = static_cast<std::int64_t>(schedule.now) + 1;  // ends during the duel
  const auto with_ticket = credit_duel(BattleZoneType::PVP_Matching, true, 60);
  // Another bonus event begins before the player closes the result. The messages that are built when the player closes
  // the result must describe the new event.
  events.bonus.item = Trophy;
  const auto bonus = with_ticket.build_progress_messages().back().Read<S2C_User_GMEvent_Update>();
  ASSERT_TRUE(bonus);
  EXPECT_EQ(bonus->StGMEventInfoList()[0]->NItemID(), Trophy);
}

TEST_F(Battles, TrophiesRaiseTheClassAndPassPointsRaiseTheTier) {
  constexpr int PassPoints = 13, Tier = 205, BoxPoints = 206;
  backend::Account account;
  const int first_tier_price = TBL::SEASONPASSDATA_TABLE::FindById(0)->SeasonPassPoint;
  account.items = {{PassPoints, first_tier_price + 1}, {Trophy, TBL::CLASSDATA_TABLE::FindById(3)->Trophy}};
  UpdateProgress(account, nullptr);
  EXPECT_EQ(account.Count(Tier), 1);
  EXPECT_EQ(account.Count(PassPoints), 1);
  EXPECT_EQ(account.player_class, 3);
  account.items = {{PassPoints, 70}, {Tier, TBL::SEASONPASSDATA_TABLE::RowsRef().back()->SeasonPassTier}};
  UpdateProgress(account, nullptr);
  EXPECT_EQ(account.Count(PassPoints), 0);
  EXPECT_EQ(account.Count(BoxPoints), 70);  // after the last tier, the points fill a box of gold
  EXPECT_EQ(account.player_class, 1);
}
