// Films each character in a fight, so that players see what a card does: film_cards FOLDER. That is the patch server's;
// each film lies where clients ask for it.
#include <thread>

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "core/asset_bundle_manager.h"
#include "engine/camera.h"
#include "engine/files.h"
#include "engine/letters.h"
#include "filming/recorder.h"
#include "filming/stage.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tests/content.h"

using namespace NetworkVeltrane;
using filming::Stage;

namespace {

constexpr int Width = 480, Height = 240, FrameTime = 100;  // pixels, and milliseconds
constexpr float Begin = 1.2f, End = 5;                     // seconds of the fight

// The card stands on the left, and two who can take a lot on the right.
Shared<const S2C_Battle_Zone_Create_Character> Units(int card) {
  constexpr int Opponent = 1001000, Grade = 3, Places[] = {12, 22, 27};
  std::vector<Record<NetworkVeltrane::CharacterInfo>> units;
  for (int i = 0; i < 3; ++i) {
    const int id = i ? Opponent : card;
    const auto row = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(id, Grade));
    units.emplace_back(i ? 1 : 0, i + 1, Places[i], i ? row->MaxHP * 4 : row->MaxHP * 2, row->MaxSp,
        i ? 0 : row->MaxSp * 2 / 3, false,
        Record<BattleCardInfo>(Record<NetworkVeltrane::CardInfo>(id, Grade, 1), nullptr), nullptr);
  }
  return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
}

// The camera goes along with those who fight, and sees them all.
void Follow(SceneObject& view, const BattleManager& battle, float share) {
  constexpr float Down = 0.766f, Ahead = 0.643f;  // 50 degrees
  Vector3 least{100, 0, 100}, most{-100, 0, -100};
  for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo) {
    if (!unit || !unit->Live) continue;
    const Vector3 at = engine::WorldPosition(unit->object());
    least = {std::min(least.x, at.x), 0, std::min(least.z, at.z)};
    most = {std::max(most.x, at.x), 0, std::max(most.z, at.z)};
  }
  const float distance = 11 + 0.9f * std::max(most.z - least.z, (most.x - least.x) / 2);
  const Vector3 middle = (least + most) * 0.5f + Vector3{0, 1.6f, 0};
  const Vector3 goal = middle + Vector3{0, Down * distance, -Ahead * distance};
  view.position = *view.position + (goal - *view.position) * share;
}

std::string Film(int card) {
  Stage stage(*Units(card), End + 1, R"({"name": "View", "rotation": {"x": 50, "y": 0, "z": 0}, "children": [
      {"name": "Camera", "components": {"Camera": {"fieldOfView": 30, "background": {"r": 0.62, "g": 0.78, "b": 0.5, "a": 1}}}}]})",
      1500);
  engine::Window::OpenInMemory(Width, Height);
  SceneObject& view = *engine::Camera::Main()->object().parent();
  Follow(view, stage.battle(), 1);
  filming::Recorder recorder(Width, Height);
  while (stage.battle().fBattlePlayTime < End) {
    stage.RunFrame(FrameTime / 1000.f);
    Follow(view, stage.battle(), 0.1f);
    if (stage.battle().fBattlePlayTime > Begin) recorder.Add(engine::Window::Read(), FrameTime);
  }
  return recorder.Finish();
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) return fmt::print(stderr, "film_cards FOLDER\n"), 1;
  const tests::PackedContent content;
  if (const std::string faulty = VeltraneApp::Instance().TableLoad(); !faulty.empty())
    return fmt::print(stderr, "{} is unreadable\n", faulty), 1;
  // Each in a process of its own, as a fight leaves much behind.
  size_t running = 0;
  bool all = true;
  const auto await = [&] {
    int result = 0;
    wait(&result);
    --running, all &= result == 0;
  };
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef()) {
    if (card->VideoPath.empty()) continue;
    if (running && running >= std::thread::hardware_concurrency()) await();
    const pid_t child = fork();
    if (child < 0) return fmt::print(stderr, "no further process\n"), 1;
    if (++running, child) continue;
    const std::string path = AssetBundles::AssetBundleManager::Instance().Core.GetFullPathWithExt_By_PathKey(
        card->VideoPath, engine::AssetKind::Video);
    try {
      engine::ReplaceFile(std::string(argv[1]) + "/" + engine::ToLower(path), Film(card->CardID));
      _exit(0);
    } catch (const std::exception& fault) {
      fmt::print(stderr, "{}: {}\n", path, fault.what());
      _exit(1);
    }
  }
  while (running) await();
  return all ? 0 : 1;
}
