// Whole fights, decided without a picture. The counter tells how many times faster than real time.
#include <benchmark/benchmark.h>

#include "app/veltrane_app.h"
#include "battle/battle_referee.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"

using namespace NetworkVeltrane;

static Shared<const S2C_Battle_Zone_Create_Character> Units(int count) {
  std::vector<Record<NetworkVeltrane::CharacterInfo>> units;
  for (int i = 0; i < 2 * count; ++i) {
    const int card = TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()[static_cast<size_t>(i)]->ID, place = i % count;
    const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1));
    units.emplace_back(i < count ? 0 : 1, i + 1, i < count ? place : 39 - place, grade->MaxHP, grade->MaxSp, 0, false,
        Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(card, 1, 1), nullptr), nullptr);
  }
  return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
}

static void DecideFight(benchmark::State& state) {
  if (TBL::CHARACTERCOMMONDATA_TABLE::RowsRef().empty()) (void)VeltraneApp::Instance().TableLoad();
  const auto units = Units(static_cast<int>(state.range(0)));
  double seconds = 0, events = 0;
  for (auto _ : state) {
    BattleReferee& referee = BattleReferee::Prepare(*units, 1, 60);
    referee.Decide();
    seconds += referee.fBattlePlayTime, events += static_cast<double>(referee.events.size());
  }
  state.counters["seconds"] = benchmark::Counter(seconds, benchmark::Counter::kAvgIterations);
  state.counters["events"] = benchmark::Counter(events, benchmark::Counter::kAvgIterations);
  state.counters["times"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(DecideFight)->Arg(1)->Arg(3)->Arg(10)->Unit(benchmark::kMillisecond);
