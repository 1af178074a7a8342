#include "filming/stage.h"

#include <fmt/format.h>

#include "app/scene_change_manager.h"
#include "battle/battle_referee.h"
#include "battle/battle_trap.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_game_user_info.h"
#include "core/sound_manager.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"

using namespace NetworkVeltrane;

namespace filming {

static constexpr int MapID = 1;

// Calculates the whole fight, as the server does, and returns its events.
static List<Packet> CalculateFight(
    const S2C_Battle_Zone_Create_Character& units, const S2C_Battle_Zone_Create_BattleTrap* traps, float max_seconds) {
  BattleReferee& referee = BattleReferee::Prepare(units, MapID, max_seconds);
  if (traps) referee.RecvBattleZoneCreateBattleTrap(*traps);
  referee.Decide();
  return referee.events;
}

// Creates the objects that the classes of the battle look for in the scene.
static void CreateBattleObjects(const std::string& camera_json, float canvas_width) {
  engine::Instantiate(fmt::format(R"({{"name": "battle", "children": [{},
    {{"name": "Screen", "components": {{"Canvas": {{"reference": {{"x": {}, "y": 1920}}}}}}, "children": [{{"name": "Panel", "children": [
      {{"name": "SafeArea", "children": [{{"name": "HUD_root"}}, {{"name": "HUD_Test_root"}}]}}]}}]}},
    {{"name": "GameManager", "components": {{"GameManager": {{"UICanvas": "../Screen"}}}}}}]}})",
                          camera_json, canvas_width),
      engine::Scenes::Active());
}

Stage::Stage(const S2C_Battle_Zone_Create_Character& units, float max_seconds, const std::string& camera_json,
    float canvas_width, const S2C_Battle_Zone_Create_BattleTrap* traps) {
  PacketHandler::Instance().InitHandler();
  Sounds().InitSoundManager();
  Network().SetUAID(BattleReferee::RedSide);  // the referee uses the players' sides as their account ids
  Network().SetBattleTeamType(::BattleTeamType::Red);
  Network().SetLocationType(::BattleLocationType::South);
  events_ = CalculateFight(units, traps, max_seconds);

  SceneChangeManager::Direct_LoadScene("MazeMap_01", SceneState::None);
  Network().SetBattleZoneType(::BattleZoneType::PVP_Matching);
  Network().SetBattleMapID(MapID);
  Network().BattleGameUserInfos.assign(1, std::make_shared<BattleGameUserInfo>());
  CreateBattleObjects(camera_json, canvas_width);
  engine::RunFrame(0);

  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  pools.ClearManager();
  for (const auto* unit : units.CreateCharacterInfos())
    pools.AddCharacterPool(unit->CharacterCard()->BattleCard()->CardID(), /*preload=*/true);
  pools.PreLoadEnd();
  Battle().RecvCreateCharacter(units);
  if (traps) ShowTraps(*traps);
  Battle().m_eCurrentBattleState = ::BattleGameState::Play;
}

// Creates the visible objects of the traps. BattleManager::CreateTrap can't be used for this, since it needs the
// battle's user interface, which doesn't exist here.
void Stage::ShowTraps(const S2C_Battle_Zone_Create_BattleTrap& traps) const {
  Battle().RecvBattleZoneCreateBattleTrap(traps);
  for (const auto& trap : Battle().m_BattleTrapInfoList) {
    trap->m_trap = ObjectPoolManager::Instance().GetTrap(trap->m_iTableID);
    SetWorldPosition(trap->m_trap->object(), GridManager::Instance().GetBattleZoneCellPosition(trap->m_iPositionIndex));
  }
}

void Stage::RunFrame(float seconds) {
  for (; next_event_ < events_.size(); ++next_event_) {
    const Packet& event = events_[next_event_];
    // PlayTime is the first field of every event type. So it can be read through any of these types, here through
    // S2C_Battle_Zone_Character_Wait.
    if (flatbuffers::GetRoot<S2C_Battle_Zone_Character_Wait>(event.Body().data())->PlayTime() >
        Battle().fBattlePlayTime)
      break;
    PacketHandler::Instance().DoAction(event);
  }
  engine::RunFrame(seconds);
}

}  // namespace filming
