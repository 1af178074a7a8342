// Measures how long it takes to simulate whole fights, and to draw the frames of a fight.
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

static Shared<const S2C_Battle_Zone_Create_Character> BuildUnits(int count_per_side) {
  constexpr int LastCell = 39;  // of the field
  RecordList<NetworkVeltrane::CharacterInfo> units;
  for (int i = 0; i < 2 * count_per_side; ++i) {
    const int card = TBL::CHARACTERCOMMONDATA_TABLE::RowsRef()[i]->ID;
    const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1));
    const int player = i < count_per_side ? 0 : 1;
    const int cell = player == 0 ? i : LastCell - (i - count_per_side);
    const Record<NetworkVeltrane::CardInfo> card_info({.CardID = card, .CardGrade = 1, .CardLevel = 1});
    units.push_back({.UAID = player,
        .CharacterID = i + 1,
        .PositionIndex = cell,
        .MaxHP = grade->MaxHP,
        .MaxSP = grade->MaxSp,
        .CharacterCard = Record<BattleCardInfo>({.BattleCard = card_info})});
  }
  return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
}

static void SimulateFight(benchmark::State& state) {
  if (TBL::CHARACTERCOMMONDATA_TABLE::RowsRef().empty()) (void)VeltraneApp::Instance().TableLoad();
  const auto units = BuildUnits(static_cast<int>(state.range(0)));
  double seconds = 0, events = 0;
  for (auto _ : state) {
    BattleReferee& referee = BattleReferee::Prepare(*units, /*map=*/1, /*time_limit=*/60);
    referee.Decide();
    seconds += referee.fBattlePlayTime;
    events += static_cast<double>(referee.events.size());
  }
  // How many seconds the fight lasts for the players.
  state.counters["seconds"] = benchmark::Counter(seconds, benchmark::Counter::kAvgIterations);
  state.counters["events"] = benchmark::Counter(events, benchmark::Counter::kAvgIterations);
  // How many seconds of a fight are simulated in a second of processor time.
  state.counters["speed"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
BENCHMARK(SimulateFight)->Arg(1)->Arg(3)->Arg(10)->Unit(benchmark::kMillisecond);

// If the benchmark's argument "window" is 1, opens a window. If the argument is 0, makes the engine draw to a picture
// in memory. Returns false if the window can't be opened because there is no display.
static bool OpenRenderTarget(benchmark::State& state) {
  if (state.range(0) == 0) {
    engine::Window::OpenInMemory(1080, 1920);
    return true;
  }
  if (!engine::Window::Open("Fight")) state.SkipWithError("no display");
  return engine::Window::IsOpen();
}

// Draws an empty frame, for comparison with DrawFight.
static void EmptyFrame(benchmark::State& state) {
  if (!OpenRenderTarget(state)) return;
  for (auto _ : state) {
    engine::Window::Fill({0, 0, 1080, 1920}, {0, 0, 1, 1});
    engine::Window::Present();
  }
  engine::Window::Close();
}

// Draws a fight of ten against ten units, with the field, health bars and damage numbers.
static void DrawFight(benchmark::State& state) {
  const tests::PackedContent content;
  (void)VeltraneApp::Instance().TableLoad();
  filming::Stage stage(*BuildUnits(10), 60,
      R"({"name": "View", "components": {"FieldCamera": {}}, "children": [{"name": "Camera", "components": {"Camera": {"fieldOfView": 70}}}]})",
      1080);
  while (Battle().fBattlePlayTime < 2) stage.RunFrame(1 / 60.f);
  if (!OpenRenderTarget(state)) return;
  for (auto _ : state) {
    stage.RunFrame(1 / 60.f);
    if (!engine::Window::DrawsToWindow()) engine::DrawAll();  // RunFrame doesn't draw to a picture in memory
    engine::Window::Present();
  }
  engine::Window::Close();
}

// Runs the benchmark twice: in memory, where the processor draws, and in a window, where the graphics card draws if
// there is one.
static void InMemoryAndInWindow(benchmark::internal::Benchmark* benchmark) {
  benchmark->ArgName("window")->Arg(0)->Arg(1)->Iterations(300)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK(EmptyFrame)->Apply(InMemoryAndInWindow);
BENCHMARK(DrawFight)->Apply(InMemoryAndInWindow);
