// Computes whole fights without showing them; the counter "times" tells how much faster than real time that is. Then
// draws the frames of a fight.
#include <benchmark/benchmark.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "engine/draw.h"
#include "engine/window.h"
#include "filming/stage.h"
#include "net/network_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tests/content.h"

using namespace NetworkVeltrane;

static Shared<const S2C_Battle_Zone_Create_Character> Units(int count) {
  std::vector<Record<NetworkVeltrane::CharacterInfo>> units;
  for (int i = 0; i < 2 * count; ++i) {
    const int card = TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()[i]->ID;
    const int cell = i % count;
    const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1));
    units.emplace_back(i < count ? 0 : 1, i + 1, i < count ? cell : 39 - cell, grade->MaxHP, grade->MaxSp, 0, false,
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
    seconds += referee.fBattlePlayTime;
    events += static_cast<double>(referee.events.size());
  }
  state.counters["seconds"] = benchmark::Counter(seconds, benchmark::Counter::kAvgIterations);
  state.counters["events"] = benchmark::Counter(events, benchmark::Counter::kAvgIterations);
  state.counters["times"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(DecideFight)->Arg(1)->Arg(3)->Arg(10)->Unit(benchmark::kMillisecond);

// Draws in memory if the argument "window" is 0. Returns false if there is no display.
static bool OpenWindow(benchmark::State& state) {
  if (state.range(0) == 0) {
    engine::Window::OpenInMemory(1080, 1920);
    return true;
  }
  if (!engine::Window::Open("Fight")) state.SkipWithError("no display");
  return engine::Window::IsOpen();
}

// An empty frame, to compare DrawFight with.
static void EmptyFrame(benchmark::State& state) {
  if (!OpenWindow(state)) return;
  for (auto _ : state) {
    engine::Window::Fill({0, 0, 1080, 1920}, {0, 0, 1, 1});
    engine::Window::Present();
  }
  engine::Window::Close();
}

// A busy moment in a fight of ten against ten, with the field, bars and numbers. The frames are drawn in memory by SDL,
// or in a window by the machine's graphics card, if it has one.
static void DrawFight(benchmark::State& state) {
  const tests::PackedContent content;
  (void)VeltraneApp::Instance().TableLoad();
  filming::Stage stage(*Units(10), 60,
      R"({"name": "View", "components": {"FieldCamera": {}}, "children": [{"name": "Camera", "components": {"Camera": {"fieldOfView": 70}}}]})",
      1080);
  while (Battle().fBattlePlayTime < 2) stage.RunFrame(1 / 60.f);
  if (!OpenWindow(state)) return;
  for (auto _ : state) {
    stage.RunFrame(1 / 60.f);
    if (!engine::Window::IsVisible()) engine::DrawAll();  // in a window, RunFrame has done so
    engine::Window::Present();
  }
  engine::Window::Close();
}

static void InMemoryAndInWindow(benchmark::internal::Benchmark* benchmark) {
  benchmark->ArgName("window")->Arg(0)->Arg(1)->Iterations(300)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK(EmptyFrame)->Apply(InMemoryAndInWindow);
BENCHMARK(DrawFight)->Apply(InMemoryAndInWindow);
