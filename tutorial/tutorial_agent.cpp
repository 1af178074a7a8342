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

// Returns the page over the lobby, and creates it if needed. It lies below all else on its canvas, so that windows
// cover it.
TutorialLobbyUI& TutorialAgent::LobbyPage() {
  if (!tutorialLobbyUI) {
    const Ref<SceneObject> page = PrefabConstData::GetInstancePrefab("TutorialLobbyUI");
    page->SetParent(UI().UnderCanvas->object());
    page->SetSiblingIndex(0);
    ResetPlacement(*page);
    tutorialLobbyUI = page->Get<TutorialLobbyUI>();
  }
  tutorialLobbyUI->SetObjectActive(true);
  return *tutorialLobbyUI;
}

void TutorialAgent::StartLobbyTutorial() { LobbyPage().LobbyTutorialSart(); }
void TutorialAgent::StartMazeUI() { LobbyPage().StartMazeUI(); }
void TutorialAgent::StartCoopUI() { LobbyPage().StartCoopUI(); }
void TutorialAgent::StartEventModeUI() { LobbyPage().StartEventModeUI(); }

void TutorialAgent::OnDestroyed() {
  if (tutorialLobbyUI) tutorialLobbyUI->object().Destroy();
}
