// From the first scene to the login, with the content in place.
#include <benchmark/benchmark.h>

#include "backend/patch/patch_server.h"
#include "engine/scenes.h"
#include "tests/journeys/player.h"

static void StartToLogin(benchmark::State& state) {
  backend::PatchServer server{tests::PackedFolder()};
  tests::Player player{server.VersionFileAddress()};
  if (!player.GetsToPrompt()) return state.SkipWithError("the content did not come");
  for (auto _ : state) {
    state.PauseTiming();
    player.program.End();
    state.ResumeTiming();
    player.program.Start();
    player.program.Until([] { return engine::Scenes::ActiveName() == "Login"; });
  }
}
BENCHMARK(StartToLogin)->Unit(benchmark::kMillisecond);
