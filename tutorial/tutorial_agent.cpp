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
  const Ref<SceneObject> made = PrefabConstData::GetInstancePrefab("TutorialBattleUI");
  made->SetParent(*Battle().battleUI->UICanvaseSafeArea);
  ResetPlacement(*made);
  tutorialBattleUI = made->Get<TutorialBattleUI>();
}

// Below all else on its canvas, so that windows lie over it.
TutorialLobbyUI& TutorialAgent::LobbyGuide() {
  if (!tutorialLobbyUI) {
    const Ref<SceneObject> made = PrefabConstData::GetInstancePrefab("TutorialLobbyUI");
    made->SetParent(UI().UnderCanvas->object());
    made->SetSiblingIndex(0);
    ResetPlacement(*made);
    tutorialLobbyUI = made->Get<TutorialLobbyUI>();
  }
  tutorialLobbyUI->SetObjectActive(true);
  return *tutorialLobbyUI;
}

void TutorialAgent::StartLobbyTutorial() { LobbyGuide().LobbyTutorialSart(); }
void TutorialAgent::StartMazeUI() { LobbyGuide().StartMazeUI(); }
void TutorialAgent::StartCoopUI() { LobbyGuide().StartCoopUI(); }
void TutorialAgent::StartEventModeUI() { LobbyGuide().StartEventModeUI(); }

void TutorialAgent::OnDestroyed() {
  if (tutorialLobbyUI) tutorialLobbyUI->object().Destroy();
}
