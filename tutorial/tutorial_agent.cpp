#include "tutorial/tutorial_agent.h"

#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "core/prefab_const_data.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/ui_manager.h"

COMPONENT(TutorialAgent, Component) {}

void TutorialAgent::StartMazeTutorial() {
  if (tutorialBattleUI) return;
  const Ref<SceneObject> page = PrefabConstData::GetInstancePrefab("TutorialBattleUI");
  page->SetParent(*Battle().battleUI->UICanvaseSafeArea);
  ResetPlacement(*page);
  tutorialBattleUI = page->Get<TutorialBattleUI>();
}

// Shows the tutorial's page over the lobby, and creates it if needed.
TutorialLobbyUI& TutorialAgent::OpenLobbyPage() {
  if (!tutorialLobbyUI) {
    const Ref<SceneObject> page = PrefabConstData::GetInstancePrefab("TutorialLobbyUI");
    page->SetParent(UI().UnderCanvas->object());
    page->SetSiblingIndex(0);  // so that popups are drawn over the page
    ResetPlacement(*page);
    tutorialLobbyUI = page->Get<TutorialLobbyUI>();
  }
  tutorialLobbyUI->SetObjectActive(true);
  return *tutorialLobbyUI;
}

void TutorialAgent::StartLobbyTutorial() { OpenLobbyPage().LobbyTutorialSart(); }
void TutorialAgent::StartMazeUI() { OpenLobbyPage().StartMazeUI(); }
void TutorialAgent::StartCoopUI() { OpenLobbyPage().StartCoopUI(); }
void TutorialAgent::StartEventModeUI() { OpenLobbyPage().StartEventModeUI(); }

// Destroys only the lobby's page. The battle's page is destroyed together with the battle's screen.
void TutorialAgent::OnDestroyed() {
  if (tutorialLobbyUI) tutorialLobbyUI->object().Destroy();
}
