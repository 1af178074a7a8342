// Measures how long the program takes from its start to the login scene, and from its start to the lobby. The game's
// assets are already on the device, so their download is not measured.
#include <benchmark/benchmark.h>

#include "backend/patch/patch_server.h"
#include "engine/scenes.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

static void StartToLogin(benchmark::State& state) {
  backend::PatchServer server{tests::PatchFolder()};
  tests::Player player{server.VersionFileAddress()};
  if (!player.GetToStartPrompt()) {
    state.SkipWithError("the content did not come");
    return;
  }
  for (auto _ : state) {
    state.PauseTiming();
    player.program.End();
    state.ResumeTiming();
    player.program.Start();
    player.program.WaitUntil([] { return engine::Scenes::ActiveName() == "Login"; });
  }
}
BENCHMARK(StartToLogin)->Unit(benchmark::kMillisecond);

// Includes the login of a player who already has an account.
static void StartToLobby(benchmark::State& state) {
  const tests::TemporaryFolder folder;
  const tests::GameServer game{folder.At("accounts")};
  backend::PatchServer server{tests::PatchFolder()};
  server.SetGameServer(game.Address());
  tests::Player player{server.VersionFileAddress()};
  player.program.at_each_second = [&] { game.WaitForAnswers(); };
  if (!player.EnterLobbyAsNewGuest()) {
    state.SkipWithError("the lobby did not come");
    return;
  }
  for (auto _ : state) {
    state.PauseTiming();
    player.program.End();
    state.ResumeTiming();
    player.program.Start();
    if (!player.GetToStartPrompt() || !player.Tap("TouchStartEventButton") || !player.WaitForLobby()) {
      state.SkipWithError("the lobby did not come again");
      return;
    }
  }
}
BENCHMARK(StartToLobby)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();
