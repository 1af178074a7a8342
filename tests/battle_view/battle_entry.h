#pragma once
#include "battle/object_pool_manager.h"
#include "battle_view/battle_game_user_info.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/slot.h"
#include "core/asset_bundle_manager.h"
#include "engine/input.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "tables/card_tables.h"

namespace tests {

constexpr int Me = 77, Other = 78;  // account ids of the two players
// Ids of cards.
constexpr int Fighter = 1001000, OtherFighter = 1008000, Support = 2001000, Upgrade = 2008000, Trap = 3001000,
              Util = 4001000;

// Sets up a battle between the players `Me` and `Other`. Loads the battle's scene and the scene with the map, as the
// client does before each battle.
inline void EnterBattle(BattleZoneType zone, BattleLocationType side = BattleLocationType::South, int map_id = 1) {
  Network().SetUAID(Me);
  Network().SetBattleZoneType(zone);
  Network().SetBattleTeamType(BattleTeamType::Red);
  Network().SetLocationType(side);
  Network().SetBattleMapID(map_id);
  Network().ClearBattleGameUserInfo();
  for (const int id : {Me, Other}) {
    const auto user = std::make_shared<BattleGameUserInfo>();
    user->UserUAID = id;
    user->UserName = id == Me ? "Sorrel" : "Marlow";
    user->AvatarID = id == Me ? 0 : 8000200;  // 0 stands for the default avatar
    user->TeamType = id == Me ? BattleTeamType::Red : BattleTeamType::Blue;
    user->UserLevel = user->UserClass = 3;
    user->MaxBattleEnergy = user->BattleEnergy = 1000;
    Network().BattleGameUserInfos.push_back(user);
  }
  auto& core = AssetBundleManager::Instance().Core;
  for (const char* scene : {"BattleScene", "MazeMap_01"})
    core.LoadBundle_WithAllDependencies(core.FindAssetBundleName_FromUniqueAssetName(scene));
  engine::Scenes::Load("BattleScene");
  PreloadBattle();
  const auto map_scene = engine::Scenes::LoadOverFrames("MazeMap_01", true);
  while (!map_scene->done) engine::RunFrame(0.02f);
  ObjectPoolManager::Instance().PreLoadEnd();
  for (int i = 0; i < 2; ++i) engine::RunFrame(0.02f);
}

// Drags `from` onto `to` and keeps the finger down. Returns the finger's position on the screen.
inline Vector2 DragAndHold(const SceneObject& from, const SceneObject& to) {
  const auto screen_position = [](const SceneObject& widget) {
    return widget.GetInParent<Canvas>()->ToScreen(engine::WorldPosition(widget));
  };
  const Vector2 start = screen_position(from), end = screen_position(to);
  engine::Input::Press(start);
  engine::RunFrame(0.02f);
  for (int i = 1; i <= 5; ++i) {
    engine::Input::Move(start + (end - start) * (0.2f * static_cast<float>(i)));
    engine::RunFrame(0.02f);
  }
  return end;
}
inline void DragAndDrop(const SceneObject& from, const SceneObject& to) {
  engine::Input::Release(DragAndHold(from, to));
  for (int i = 0; i < 2; ++i) engine::RunFrame(0.02f);
}

inline void PutCard(Slot& slot, int card, int grade = 1) {
  slot.SetCardInfo(card, grade, 1, TBL::CARDDATA_TABLE::FindById(card)->CardType);
  slot.RefreshCard(false);
}

}  // namespace tests
