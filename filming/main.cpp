// The program film_cards. It films a short fight for each character card and each trap card, to show players what the
// card does. The program's argument is the folder with the patch server's content. The films are stored there, for
// clients to download.
#include <thread>

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "core/asset_bundle_manager.h"
#include "engine/camera.h"
#include "engine/files.h"
#include "engine/random.h"
#include "engine/unicode.h"
#include "filming/recorder.h"
#include "filming/stage.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tests/content.h"

using namespace NetworkVeltrane;
using filming::Stage;

namespace {

constexpr int Width = 480, Height = 240;  // size of the film in pixels
constexpr int FrameTime = 100;            // milliseconds

// Times in seconds.
constexpr float FilmStart = 1.2f;  // the film of a character starts this long after the start of the fight
constexpr float FilmLength = 3.8f;
constexpr float FightLimit = 12;      // the fight ends after this time at the latest
constexpr float TrapLeadTime = 1.6f;  // the film of a trap starts this long before the trap is triggered

// The width of the film in units of the user interface. A greater value makes the health bars smaller.
constexpr float CanvasWidth = 1500;
constexpr int Grade = 3;  // all cards in the films have three stars

struct Unit {
  int card_id, cell;
};

// Returns the units that appear in the card's film. If the card is a character, it fights against two opponents with
// much health. If the card is a trap, the second and third unit run towards the first one, and the trap hits them.
Shared<const S2C_Battle_Zone_Create_Character> BuildUnits(const TBL::CARDDATA& card) {
  constexpr int Bramble = 1001000, Tumble = 1008000, Pipit = 1010000;
  const auto trap = TBL::TRAPCOMMONDATA_TABLE::FindById(card.CardID);
  const Unit fight[] = {{card.CardID, 12}, {Bramble, 22}, {Bramble, 27}};
  const Unit ambush[] = {{Pipit, 12}, {Tumble, 27}, {Bramble, 28}};
  // The first unit is red, as all traps are, and the other two units are blue. If a trap is only triggered by units of
  // its own side, the colours of the units are swapped.
  const bool is_triggered_by_own_side = trap && trap->TrapActiveType == E_TRAPACTIVETYPE::CellCollisionSameTeam;
  RecordList<NetworkVeltrane::CharacterInfo> units;
  for (int i = 0; i < 3; ++i) {
    const auto& [id, cell] = (trap ? ambush : fight)[i];
    const auto row = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(id, Grade));
    const bool is_first = i == 0;
    const bool is_red = is_first != is_triggered_by_own_side;
    const int owner = is_red ? BattleReferee::RedSide : BattleReferee::BlueSide;
    const int health = row->MaxHP * (is_first ? 2 : 4);
    const int skill_points = is_first && !trap ? row->MaxSp * 2 / 3 : 0;
    const Record<NetworkVeltrane::CardInfo> card_info({.CardID = id, .CardGrade = Grade, .CardLevel = 1});
    units.push_back({.UAID = owner,
        .CharacterID = i + 1,
        .PositionIndex = cell,
        .MaxHP = health,
        .MaxSP = row->MaxSp,
        .SP = skill_points,
        .CharacterCard = Record<BattleCardInfo>({.BattleCard = card_info})});
  }
  return Build<S2C_Battle_Zone_Create_Character>(units).Read<S2C_Battle_Zone_Create_Character>();
}

// Returns the trap that appears in the card's film, or null if the card is a character.
Shared<const S2C_Battle_Zone_Create_BattleTrap> BuildTraps(const TBL::CARDDATA& card) {
  // Most traps lie on the way of the two running units, which trigger them. A trap that goes off after a fixed time
  // lies beside the first unit, because the running units have arrived there by that time.
  constexpr int CellOnTheWay = 22, CellBesideFirstUnit = 13;
  const auto trap = TBL::TRAPCOMMONDATA_TABLE::FindById(card.CardID);
  if (!trap) return nullptr;
  const bool acts_after_fixed_time = trap->TrapActiveType == E_TRAPACTIVETYPE::Time;
  const Record<BattleTrapInfo> record({.TrapID = 1,
      .TableID = card.CardID,
      .Grade = Grade,
      .Level = 1,
      .Position = acts_after_fixed_time ? CellBesideFirstUnit : CellOnTheWay,
      .TeamType = ::BattleTeamType::Red,
      .TrapState = ::BattleTrapStateType::Wait});
  return Build<S2C_Battle_Zone_Create_BattleTrap>(std::vector{record}).Read<S2C_Battle_Zone_Create_BattleTrap>();
}

float TrapActivationTime(const Stage& stage) {
  for (const Packet& event : stage.events())
    if (const auto change = event.Read<S2C_Battle_Zone_ChangeState_BattleTrap>())
      if (change->TrapState() == ::BattleTrapStateType::Active) return change->PlayTime();
  throw std::runtime_error("no unit triggers the trap");
}

// Moves `view`, the parent of the camera, towards a position from which all living units are visible. `fraction` is the
// part of the distance that this call covers: 1 moves `view` all the way.
void MoveCamera(SceneObject& view, const BattleManager& battle, float fraction) {
  constexpr float Sine = 0.766f, Cosine = 0.643f;  // of 50 degrees, the camera's downward tilt, which Film sets
  Vector3 min{100, 0, 100}, max{-100, 0, -100};
  for (const Ref<BattleCharacter>& unit : battle.m_listCharacterInfo) {
    if (!unit || !unit->Live) continue;
    const Vector3 position = engine::WorldPosition(unit->object());
    min = {std::min(min.x, position.x), 0, std::min(min.z, position.z)};
    max = {std::max(max.x, position.x), 0, std::max(max.z, position.z)};
  }
  const float distance = 13 + 0.9f * std::max(max.z - min.z, (max.x - min.x) / 2);
  // The camera looks at a point slightly closer to the near units, since they look larger and need more space.
  const Vector3 middle = min * 0.53f + max * 0.47f + Vector3{0, 2, 0};
  const Vector3 goal = middle + Vector3{0, Sine * distance, -Cosine * distance};
  view.position = *view.position + (goal - *view.position) * fraction;
}

std::string Film(const TBL::CARDDATA& card) {
  engine::Random::Seed(1);  // so that every build makes the same films
  const auto traps = BuildTraps(card);
  Stage stage(*BuildUnits(card), FightLimit, R"({"name": "View", "rotation": {"x": 50, "y": 0, "z": 0}, "children": [
      {"name": "Camera", "components": {"Camera": {"fieldOfView": 30, "background": {"r": 0.62, "g": 0.78, "b": 0.5, "a": 1}}}}]})",
      CanvasWidth, traps.get());
  engine::Window::OpenInMemory(Width, Height);
  SceneObject& view = *engine::Camera::Main()->object().parent();
  MoveCamera(view, Battle(), 1);
  // The stage has already calculated the whole fight, so the time at which the trap is triggered is known.
  const float begin = traps ? std::max(TrapActivationTime(stage) - TrapLeadTime, 0.f) : FilmStart;
  filming::Recorder recorder(Width, Height);
  while (Battle().fBattlePlayTime < begin + FilmLength) {
    stage.RunFrame(FrameTime / 1000.f);
    MoveCamera(view, Battle(), 0.1f);
    if (Battle().fBattlePlayTime > begin) recorder.Add(engine::Window::Capture(), FrameTime);
  }
  return recorder.Finish();
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    fmt::print(stderr, "Usage: film_cards FOLDER\n");
    return 1;
  }
  const tests::PackedContent content;
  if (const std::string faulty = VeltraneApp::Instance().TableLoad(); !faulty.empty()) {
    fmt::print(stderr, "the table {} can't be loaded\n", faulty);
    return 1;
  }
  // Films each card in a process of its own, since a fight changes much global state.
  size_t process_count = 0;
  bool all_succeeded = true;
  const auto wait_for_one = [&] {
    int result = 0;
    wait(&result);
    --process_count;
    all_succeeded &= result == 0;
  };
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef()) {
    if (card->VideoPath.empty()) continue;
    if (process_count && process_count >= std::thread::hardware_concurrency()) wait_for_one();
    const pid_t child = fork();
    if (child < 0) {
      fmt::print(stderr, "can't start another process\n");
      return 1;
    }
    ++process_count;
    if (child) continue;
    const std::string path = AssetBundles::AssetBundleManager::Instance().Core.GetFullPathWithExt_By_PathKey(
        card->VideoPath, engine::AssetKind::Video);
    try {
      engine::ReplaceFile(std::string(argv[1]) + "/" + engine::ToLower(path), Film(*card));
      _exit(0);
    } catch (const std::exception& fault) {
      fmt::print(stderr, "{}: {}\n", path, fault.what());
      _exit(1);
    }
  }
  while (process_count) wait_for_one();
  return all_succeeded ? 0 : 1;
}
