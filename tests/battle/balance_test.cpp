// Checks that the tables make a balanced game, in which no single card, class or level decides who wins. These tests
// take about a minute, so they only run if the environment variable BALANCE is set:
//   BALANCE=1 tools/run_tests fast '*Balance*'
#include <map>

#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "backend/game/account.h"
#include "backend/game/duel_zone.h"
#include "backend/game/game_data.h"
#include "backend/game/maze_zone.h"
#include "backend/game/new_account.h"
#include "backend/program.h"
#include "tables/shop_tables.h"
#include "tests/backend/null_zone_host.h"
#include "tests/battle/simulation.h"
#include "tests/support.h"

using backend::Place, backend::ZoneCard, backend::ZonePlayer;

namespace {

struct Balance : testing::TestWithParam<int> {
  void SetUp() override {
    if (!std::getenv("BALANCE")) GTEST_SKIP() << "takes about a minute, runs only if BALANCE is set";
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    engine::Random::Seed(1);
  }
};

class WinRate {
 public:
  void Count(bool won) {
    wins_ += won;
    ++games_;
  }
  // Expects a rate from `min` to `max` percent. The games are random, so the rate may lie slightly outside. `subject`
  // tells in the error message whose rate this is.
  void ExpectWithin(float min, float max, const std::string& subject) const {
    const auto games = static_cast<float>(games_), rate = 100 * static_cast<float>(wins_) / games;
    const float tolerance = 2 * 50 / std::sqrt(games);  // two standard deviations, if the true rate is 50%
    EXPECT_TRUE(rate >= min - tolerance && rate <= max + tolerance)
        << fmt::format("{}: {:.1f} of 100 instead of {} to {}", subject, rate, min, max);
  }

 private:
  int wins_ = 0, games_ = 0;
};

int ClassOf(int card) { return TBL::CARDDATA_TABLE::FindById(card)->CardClassType; }
std::string NameOf(int card) { return TBL::CARDDATA_TABLE::FindById(card)->CardName; }

// Random characters, all different, with at most two of a class.
List<int> RandomCharacters(const List<int>& characters, int count) {
  List<int> chosen;
  while (std::ssize(chosen) < count) {
    const int card = tests::RandomCard(characters);
    if (!std::ranges::count(chosen, card) && std::ranges::count(chosen, ClassOf(card), ClassOf) < 2)
      chosen.push_back(card);
  }
  return chosen;
}

using Deck = List<ZoneCard>;

constexpr size_t DeckSize = 8;

// A deck with these cards, and with random characters in the remaining places.
Deck DeckOf(int level, const List<int>& cards = {}) {
  Deck deck;
  for (const int card : cards) deck.push_back({card, 1, level});
  const int missing = static_cast<int>(DeckSize - deck.size());
  for (const int card : RandomCharacters(tests::CardsOf({E_CARDTYPE::Character}), missing))
    deck.push_back({card, 1, level});
  return deck;
}

struct DuelResult {
  int winner = -1;        // index of the player who won the duel; -1: a draw
  int first_leader = -1;  // index of the player who first had more life than the other; -1: none
  int rounds = 0;
};

// The players must have negative account ids, like computer opponents, so that the server plays for both of them.
DuelResult PlayDuel(const List<ZonePlayer>& players) {
  tests::NullZoneHost host;
  backend::Schedule schedule;
  backend::DuelZone zone(
      /*id=*/1, BattleZoneType::PVP_Matching, /*map=*/1, /*board_layout=*/1, players, schedule, host);
  const auto leader = [&] {
    const int life = zone.players[0].life, other_life = zone.players[1].life;
    if (life == other_life) return -1;
    return life > other_life ? 0 : 1;
  };
  DuelResult duel;
  for (zone.Open(); !zone.IsOver(); schedule.RunNext())
    if (duel.first_leader == -1) duel.first_leader = leader();
  duel.winner = leader();
  duel.rounds = zone.round();
  return duel;
}

// Plays like a person who has just learned the game: places characters where there is room and combines equal cards,
// but has time for only a few moves in each round.
class Beginner {
 public:
  static constexpr int Uaid = 1;

  Beginner(backend::DuelZone& zone, int moves) : zone_(zone), moves_(moves) {}
  void Play() {
    if (!zone_.board().accepts_moves || round_ == zone_.round()) return;
    round_ = zone_.round();
    for (int i = 0; i < moves_; ++i)
      if (!MakeMove()) return;
  }

 private:
  bool MakeMove() {  // false if no move is possible
    const List<Place> field = FilledPlaces(CardSlotType::Battle, me_.first_cell, me_.end_cell);
    const List<Place> hand = FilledPlaces(CardSlotType::Deck, 0, static_cast<int>(me_.hand.size()));
    const bool has_room = std::ssize(field) < zone_.board().max_units;
    // Places a character on the field.
    for (const Place from : hand)
      if (has_room && IsCharacter(from)) return zone_.Swap(me_, RandomFreeCell(), from);
    // Combines two equal cards.
    for (const auto& targets : {field, hand})
      for (const Place to : targets)
        for (const Place from : hand)
          if (!(to == from) && CardAt(to).id == CardAt(from).id && zone_.Combine(me_, to, from)) return true;
    // Replaces the weakest character on the field with a stronger one.
    const auto weakest = std::ranges::min_element(field, {}, [this](Place place) { return CardAt(place).grade; });
    for (const Place from : hand)
      if (weakest != field.end() && IsCharacter(from) && CardAt(from).grade > CardAt(*weakest).grade)
        return zone_.Swap(me_, *weakest, from);
    return zone_.BuyCard(me_);
  }

  const ZoneCard& CardAt(Place place) const {
    const auto index = static_cast<size_t>(place.index);
    return place.type == CardSlotType::Deck ? me_.hand[index].card : zone_.board().cells[index].card;
  }
  bool IsCharacter(Place place) const {
    return TBL::CARDDATA_TABLE::FindById(CardAt(place).id)->CardType == E_CARDTYPE::Character;
  }
  List<Place> FilledPlaces(CardSlotType type, int from, int end) const {
    List<Place> places;
    for (int i = from; i < end; ++i)
      if (const Place place{type, i}; CardAt(place).id) places.push_back(place);
    return places;
  }
  Place RandomFreeCell() const {
    Place cell{CardSlotType::Battle, 0};
    do cell.index = engine::Random::Range(me_.first_cell, me_.end_cell);
    while (CardAt(cell).id);
    return cell;
  }

  backend::DuelZone& zone_;
  ZonePlayer& me_ = zone_.players[0];
  const int moves_;
  int round_ = 0;
};

bool BeginnerWins(const ZonePlayer& player, const ZonePlayer& challenger, int moves) {
  tests::NullZoneHost host;
  backend::Schedule schedule;
  backend::DuelZone zone(
      /*id=*/1, BattleZoneType::PVP_Matching, /*map=*/1, /*board_layout=*/1, {player, challenger}, schedule, host);
  Beginner beginner(zone, moves);
  zone.Open();
  zone.BeginLoading(zone.players[0]);
  zone.Handle(zone.players[0], *NetworkVeltrane::Build<NetworkVeltrane::C2S_Battle_Zone_Load_Complete>(player.uaid)
                                   .Read<NetworkVeltrane::C2S_Battle_Zone_Load_Complete>());
  for (; !zone.IsOver(); schedule.RunNext()) beginner.Play();
  return zone.winner == zone.players[0].team;
}

// Returns how often a deck from `make_deck` wins against a random deck. The two players change sides after each duel.
template <class MakeDeck>
WinRate WinRateAgainstRandomDecks(int duels, int level, MakeDeck make_deck) {
  WinRate rate;
  for (int i = 0; i < duels; ++i) {
    ZonePlayer player, other;
    player.uaid = -1;
    player.deck = make_deck();
    other.uaid = -2;
    other.deck = DeckOf(level);
    const bool is_first = i % 2 == 0;
    const DuelResult duel = PlayDuel(is_first ? List<ZonePlayer>{player, other} : List<ZonePlayer>{other, player});
    rate.Count(duel.winner == (is_first ? 0 : 1));
  }
  return rate;
}

}  // namespace

TEST_F(Balance, FightsAreFairAndTakeAboutTwentySeconds) {
  constexpr int Fights = 4000, Members = 5;
  const tests::Simulation simulation;
  const List<int> characters = tests::CardsOf({E_CARDTYPE::Character});
  std::map<int, WinRate> rates;
  List<float> durations;
  for (int fight = 0; fight < Fights; ++fight) {
    const int grade = 1 + fight % 3;
    const tests::Team red = tests::PlacedOnRedSide(RandomCharacters(characters, Members), grade);
    const tests::Team blue =
        tests::MovedToBlueSide(tests::PlacedOnRedSide(RandomCharacters(characters, Members), grade));
    const tests::Outcome outcome = simulation.Fight(red, blue);
    for (const auto& card : red) rates[card.m_iID].Count(outcome.red > outcome.blue);
    for (const auto& card : blue) rates[card.m_iID].Count(outcome.blue > outcome.red);
    durations.push_back(outcome.seconds);
  }
  for (const auto& [card, rate] : rates) rate.ExpectWithin(40, 60, NameOf(card));
  std::ranges::sort(durations);
  const float median = durations[Fights / 2];
  EXPECT_GE(median, 18);
  EXPECT_LE(median, 27);
  EXPECT_LE(durations[Fights * 95 / 100], 45);
}

TEST_F(Balance, EachCharacterWinsAboutHalfOfItsFightsAgainstCharactersOfItsRating) {
  constexpr int Fights = 1500;
  const tests::Simulation simulation;
  for (int rating = 1; rating <= 4; ++rating) {
    List<int> characters = tests::CardsOf({E_CARDTYPE::Character});
    std::erase_if(characters, [&](int card) { return TBL::CARDDATA_TABLE::FindById(card)->CardRating != rating; });
    std::map<int, WinRate> rates;
    for (int fight = 0; fight < Fights; ++fight) {
      const tests::Team red = tests::PlacedOnRedSide(RandomCharacters(characters, 3));
      const tests::Team blue = tests::MovedToBlueSide(tests::PlacedOnRedSide(RandomCharacters(characters, 3)));
      const tests::Outcome outcome = simulation.Fight(red, blue);
      for (const auto& card : red) rates[card.m_iID].Count(outcome.red > outcome.blue);
      for (const auto& card : blue) rates[card.m_iID].Count(outcome.blue > outcome.red);
    }
    for (const auto& [card, rate] : rates) rate.ExpectWithin(40, 60, NameOf(card));
  }
}

// ---- mazes ----

// A maze that runs its fights itself. In the game, the player's client runs them and sends their results to the server.
class MazeWithFights : public backend::MazeZone {
 public:
  using MazeZone::MazeZone;

 private:
  template <class Message, class... Fields>
  void SendToZone(const Fields&... fields) {
    Handle(players[0], *NetworkVeltrane::Build<Message>(players[0].uaid, fields...).template Read<Message>());
  }

  backend::Course Fight() override {
    co_await MazeZone::Fight();  // returns at once, since the player is a computer
    backend::ZoneFight fight(Units(), players, board_layout, /*is_blue_first=*/true);
    while (fight.next_time()) {
      const backend::ZoneUnit* fallen = nullptr;
      fight.TakeNextEvent(fallen);
      // Like the client, asks for soul points for each fallen unit of the player. Monsters, whose uaid is 0, give none.
      if (fallen && fallen->uaid) SendToZone<NetworkVeltrane::C2S_Battle_Zone_GetSoulPoint>(0);
    }
    const bool draw = fight.result() == BattleResultType::Draw;
    const auto winner = draw ? BattleTeamType::None : static_cast<BattleTeamType>(fight.result());
    SendToZone<NetworkVeltrane::C2S_Battle_Zone_Pve_Round_End>(
        winner, draw, /*Perfect=*/false, fight.CountLiving(winner));
  }
};

TEST_F(Balance, MazesAreUsuallyWonWithTheRecommendedCardLevels) {
  for (const auto& stage : TBL::MAZEMAPDATA_TABLE::RowsRef()) {
    const int levels[] = {stage->MazeRecommendCardLvC, stage->MazeRecommendCardLvR, stage->MazeRecommendCardLvSR,
        stage->MazeRecommendCardLvSSR};
    WinRate rate;
    for (int i = 0; i < 200; ++i) {
      ZonePlayer player;
      player.uaid = -1;
      player.deck = DeckOf(1);
      for (ZoneCard& card : player.deck) card.level = levels[TBL::CARDDATA_TABLE::FindById(card.id)->CardRating - 1];
      tests::NullZoneHost host;
      backend::Schedule schedule;
      MazeWithFights maze(1, stage->MazeID, player, schedule, host);
      for (maze.Open(); !maze.IsOver();) schedule.RunNext();
      rate.Count(maze.winner == BattleTeamType::Red);
    }
    const bool easy = stage->Lv <= 2;
    rate.ExpectWithin(easy ? 95 : 65, easy ? 100 : 97, fmt::format("stage {}", stage->MazeID));
  }
}

// ---- duels ----

TEST_F(Balance, DuelsTakeSixToEightRoundsAndTheFirstLeaderWinsOnlySlightlyMoreThanHalf) {
  constexpr int Duels = 400;
  List<int> rounds;
  WinRate first_leaders;
  for (int i = 0; i < Duels; ++i) {
    ZonePlayer player, other;
    player.uaid = -1;
    player.deck = DeckOf(1);
    other.uaid = -2;
    other.deck = DeckOf(1);
    const DuelResult duel = PlayDuel({player, other});
    rounds.push_back(duel.rounds);
    if (duel.first_leader != -1) first_leaders.Count(duel.first_leader == duel.winner);
  }
  std::ranges::sort(rounds);
  EXPECT_GE(rounds[Duels / 2], 6);
  EXPECT_LE(rounds[Duels / 2], 8);
  first_leaders.ExpectWithin(50, 65, "players who were the first to lead");
}

TEST_F(Balance, OneLevelMoreGivesASmallAdvantage) {
  WinRateAgainstRandomDecks(400, 3, [] { return DeckOf(4); }).ExpectWithin(55, 65, "one level more");
}

TEST_F(Balance, BeginnersHaveAFairChanceAgainstComputerOpponents) {
  backend::LoadTables(backend::BesideProgram("content/patch"));  // includes tables that the client does not load
  backend::Account account;
  backend::FillNewAccount(account, /*now=*/0, backend::TutorialDone);
  constexpr float Slow = 7, Quick = 4;  // seconds that the player needs for a move
  const struct {
    int trophies;    // of the player and of the computer opponents
    int card_level;  // usual for a player with so many trophies
    float seconds_per_move;
    float min, max;  // expected percentage of duels that the player wins
  } cases[] = {{0, 1, Slow, 45, 70}, {0, 1, Quick, 70, 90}, {150, 2, Quick, 45, 75}, {350, 3, Quick, 40, 75},
      {650, 4, Quick, 40, 75}};
  for (const auto& test_case : cases) {
    ZonePlayer player = backend::PlayerOf(account);
    player.uaid = Beginner::Uaid;
    for (ZoneCard& card : player.deck) card.level = test_case.card_level;
    const int moves =
        static_cast<int>(backend::RulesOf(BattleZoneType::PVP_Matching, 1).setup_time / test_case.seconds_per_move);
    auto opponents = TBL::EVENTMODEAIDATA_TABLE::Rows();
    std::erase_if(opponents, [&](const auto& row) { return row->EventAI_Trophy != test_case.trophies; });
    ASSERT_FALSE(opponents.empty()) << test_case.trophies;
    for (const auto& row : opponents) {
      WinRate rate;
      for (int i = 0; i < 150; ++i) rate.Count(BeginnerWins(player, backend::ComputerOf(*row), moves));
      rate.ExpectWithin(test_case.min, test_case.max,
          fmt::format("{} moves with cards at level {} against {}", moves, test_case.card_level, row->EventAI_Name));
    }
  }
}

// GetParam() is the number of a class. The test combines this class with each class that has a higher number, so that
// each pair is tested once. The deck contains all characters of both classes.
TEST_P(Balance, DecksOfTwoClassesHaveNoGreatAdvantage) {
  for (int other = GetParam() + 1; other <= 6; ++other) {
    List<int> characters = tests::CardsOf({E_CARDTYPE::Character});
    std::erase_if(characters, [&](int card) { return ClassOf(card) != GetParam() && ClassOf(card) != other; });
    WinRateAgainstRandomDecks(200, 1, [&] {
      return DeckOf(1, characters);
    }).ExpectWithin(0, 70, fmt::format("classes {} and {}", GetParam(), other));
  }
}
INSTANTIATE_TEST_SUITE_P(Classes, Balance, testing::Range(1, 6));

struct CardTypeBalance : Balance {};
TEST_P(CardTypeBalance, ADeckWithOneSupportTrapOrUtilCardWinsAboutHalfOfItsDuels) {
  for (const int card : tests::CardsOf({static_cast<E_CARDTYPE>(GetParam())}))
    WinRateAgainstRandomDecks(200, 1, [&] { return DeckOf(1, {card}); }).ExpectWithin(42, 58, NameOf(card));
}
INSTANTIATE_TEST_SUITE_P(SupportTrapUtil, CardTypeBalance,
    testing::Values(
        static_cast<int>(E_CARDTYPE::Support), static_cast<int>(E_CARDTYPE::Trap), static_cast<int>(E_CARDTYPE::Util)));

// ---- the shop ----

TEST_F(Balance, NothingInTheShopIsFree) {
  for (const auto& offer : TBL::SHOPDATA_TABLE::RowsRef())
    // An offer with a ProductID costs real money.
    EXPECT_TRUE(offer->ProductID || (offer->MoneyID && offer->MoneyCount > 0)) << offer->ShopID;
}
