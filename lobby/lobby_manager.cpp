#include "lobby/lobby_manager.h"

#include "account/user_info_manager.h"
#include "net/network_manager.h"
#include "shop/shop_manager.h"
#include "tutorial/tutorial_agent.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyManager, Component) { FIELDS(AvatarCanvas) }

void LobbyManager::OnStart() {
  UI().AvatarCanvas = AvatarCanvas;
  UI().SetLobbyUI();
  Network().ResetBattleInfo();
  if (User().CheckTutorial(TutorialID::EndTutorial)) UI().IsTutorial = false;
  if (UI().IsTutorial) TutorialAgent::Instance().StartLobbyTutorial();
  ShopManager::Instance().DisplayShopUI();
}
