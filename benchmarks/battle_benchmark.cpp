// Measures how long a frame of a battle takes if every slot has a card and both players' life bars are being animated.
#include <benchmark/benchmark.h>

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "tables/any_table.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/content.h"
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

}  // namespace
