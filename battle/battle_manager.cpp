#include "battle/battle_manager.h"

#include "engine/scenes.h"

COMPONENT(BattleManager, Component) {}

BattleManager& BattleManager::Instance() {
  if (!instance) instance = SceneObject::Root().GetInChildren<BattleManager>();
  if (!instance) instance = &engine::Scenes::Active().AddChild("BattleManager").Add<BattleManager>();
  return *instance;
}
