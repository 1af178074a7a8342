#include "backend/game/zone_wait.h"

#include "backend/game/course.h"
#include "tests/support.h"

using backend::Awaited, backend::ZonePlayer;

namespace {

// A battle that consists of a single step, which takes at most 30 seconds.
struct Battle : engine::Object {
  explicit Battle(Awaited awaited) : awaited(awaited), course(Run()) {
    for (ZonePlayer& player : players) player.place = ZonePlayer::Place::Battle;
    course.Start();
  }
  backend::Course Run() {
    co_await wait.AllReady(awaited, 30);
    is_over = true;
  }
  void Leave(ZonePlayer& player) {
    player.place = ZonePlayer::Place::Away;
    wait.Leave();
  }
  void Return(ZonePlayer& player) {
    player.place = ZonePlayer::Place::Battle;
    wait.Return(player, /*has_slept=*/false);
  }

  const Awaited awaited;
  bool is_over = false;
  backend::Schedule schedule;
  engine::List<ZonePlayer> players = engine::List<ZonePlayer>(2);
  backend::ZoneWait wait{schedule, players};
  backend::Course course;
};

}  // namespace

TEST(ZoneWait, ABattleWaitsForReturningPlayersOnlyIfTheyCanStillTakePartInTheStep) {
  const struct {
    Awaited awaited;
    bool waits;
  } cases[] = {{Awaited::DrawnCardsShown, true}, {Awaited::CardsPlaced, true}, {Awaited::FightBannerShown, false},
      {Awaited::ResultShown, false}, {Awaited::BoardCleared, true}};
  for (const auto& [awaited, waits] : cases) {
    Battle battle(awaited);
    battle.wait.SetReady(battle.players[0], awaited);
    EXPECT_FALSE(battle.is_over);
    battle.Leave(battle.players[0]);
    battle.Leave(battle.players[1]);
    EXPECT_FALSE(battle.is_over) << "nobody is there, so the battle is paused";
    battle.Return(battle.players[1]);
    EXPECT_EQ(battle.is_over, !waits) << static_cast<int>(awaited);
    battle.wait.SetReady(battle.players[1], awaited);
    EXPECT_TRUE(battle.is_over) << "the other player is still absent";
  }
}

TEST(ZoneWait, OnlyTheCountdownForPlacingCardsStandsStillWhileNobodyIsThere) {
  for (const auto awaited : {Awaited::CardsPlaced, Awaited::DrawnCardsShown}) {
    Battle battle(awaited);
    battle.schedule.AdvanceTo(20);
    for (ZonePlayer& player : battle.players) battle.Leave(player);
    battle.schedule.AdvanceTo(70);
    EXPECT_EQ(battle.is_over, awaited != Awaited::CardsPlaced);
    battle.Return(battle.players[0]);
    battle.schedule.AdvanceTo(79);
    EXPECT_EQ(battle.is_over, awaited != Awaited::CardsPlaced);
    battle.schedule.AdvanceTo(80);
    EXPECT_TRUE(battle.is_over);
  }
}

TEST(ZoneWait, TheFirstPlayerWhoWakesDoesNotWaitForTheOther) {
  Battle battle(Awaited::ResultShown);
  battle.players[1].is_silent = true;  // both phones were locked, and the first player's has just been unlocked
  battle.wait.Return(battle.players[0], /*has_slept=*/true);
  EXPECT_TRUE(battle.is_over);
}
