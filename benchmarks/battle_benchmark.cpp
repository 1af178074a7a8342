// Measures frames of a battle, and how soon a duel is up to date after the device has slept.
#include <benchmark/benchmark.h>

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "protocol/rules.h"
#include "tables/any_table.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/content.h"
#include "tests/journeys/battle_journey.h"
#include "ui/ui_manager.h"

namespace {

constexpr float FrameTime = 1 / 60.f;  // seconds

class FilledBattle {
 public:
  FilledBattle() {
    engine::Device::SetScreen({1080, 2340});
    const std::string failed_table = VeltraneApp::Instance().TableLoad();
    if (!failed_table.empty()) throw std::runtime_error("can't load the table " + failed_table);
    VeltraneApp::Instance().InitializeGameConstantData();
    UI().InitManager();
    Sounds().InitSoundManager();
    User().Init();
    tests::EnterBattle(BattleZoneType::PVP_Matching);
    for (const auto& slots : {screen().UISlotList, screen().UIWorldSlotList})
      for (const Ref<Slot>& slot : slots) tests::PutCard(*slot, tests::Fighter, /*grade=*/2);
    screen().UIWorldSlotPanel->SetActive(true);
    for (int i = 0; i < 100; ++i) engine::RunFrame(FrameTime);
  }
  ~FilledBattle() {
    engine::Scenes::Load("scene_empty");
    UserInfoManager::Reset();
    UIManager::Reset();
    SoundManager::Reset();
    for (const AnyTable& table : AnyTable::All()) table.clear();
    VeltraneApp::Reset();
    engine::RunFrame(0);
  }
  static BattleUI& screen() { return *Battle().battleUI; }

 private:
  tests::PackedContent content_;
};

// Every slot has a card, and both players' life bars are being animated.
void BattleFrameWithEverySlotFilledAndBothGaugesMoving(benchmark::State& state) {
  const FilledBattle battle;
  if (battle.screen().UIWorldSlotList.empty()) {
    state.SkipWithError("the field has no slots");
    return;
  }
  int frame = 0;
  for (auto _ : state) {
    if (frame++ % 30 == 0) {  // restarts the animations: fills both life bars, and then takes 700 of 1000 points
      state.PauseTiming();
      battle.screen().InitializeMyUserInfo(0, "", 1, 1000, 1000);
      battle.screen().InitializeEnemyUserInfo(0, "", 1, 1000, 1000);
      battle.screen().UpdateMyEnergy(700, 1000);
      battle.screen().UpdateEnemyEnergy(700, 1000);
      state.ResumeTiming();
    }
    engine::RunFrame(FrameTime);
  }
}
BENCHMARK(BattleFrameWithEverySlotFilledAndBothGaugesMoving)->Unit(benchmark::kMicrosecond);

// A duel against a computer, played on a game server until a fight with five units on each side is running.
struct FullFight : tests::BattleJourneyFixture {
  FullFight() {
    StartOnNewDevice();
    game_server.Order("chance 5");  // both players draw the same cards in each run
    const auto is_fighting = [] {
      return Battle().fBattlePlayTime > 1 && Battle().m_listCharacterInfo.size() == 2 * MaxUnitCount;
    };
    if (!player->EnterLobbyAsNewGuest() || !StartDuelWithComputer() || !player->Tap("AutoButton") ||
        !WaitUntil(is_fighting, 600))
      throw std::runtime_error("the fight did not begin");
  }
  void TestBody() override {}
};

// The device sleeps for 150 seconds during a fight. Meanwhile, the duel reaches a later round, and the server sends
// more than a thousand messages. Measures the time from the first frame after the sleep to the frame that shows the
// later round. This includes the server's answer to the client's request for the state of the duel.
void DuelAfterSleep(benchmark::State& state) {
  constexpr int Sleep = 150, FirstFrame = 1;  // seconds; the first frame after a sleep advances the game by one second
  for (auto _ : state) {
    state.PauseTiming();
    auto duel = std::make_unique<FullFight>();
    const auto shows_later_round = [old_round = Battle().m_iBattleRound] {
      return Battle().m_iBattleRound > old_round && Battle().m_eCurrentBattleState != BattleGameState::None;
    };
    duel->game_server.Order("advance " + std::to_string(Sleep));
    engine::Clock::real += Sleep - FirstFrame;
    state.ResumeTiming();
    engine::RunFrame(FirstFrame);
    if (!duel->WaitUntil(shows_later_round)) {
      state.SkipWithError("the duel did not continue");
      return;
    }
    state.PauseTiming();
    duel.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(DuelAfterSleep)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();

}  // namespace
