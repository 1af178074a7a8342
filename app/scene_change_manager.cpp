#include "app/scene_change_manager.h"

#include <algorithm>

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "core/asset_bundle_manager.h"
#include "core/device_config_manager.h"
#include "core/resource_manager.h"
#include "engine/camera.h"
#include "engine/device.h"
#include "net/network_manager.h"
#include "tutorial/tutorial_agent.h"
#include "ui/page_ui.h"
#include "ui/popup_manager.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

COMPONENT(SceneChangeManager, Component) {}

// How far the loading bar is filled, from 0 to 1, when these scenes have been loaded.
static constexpr float EmptySceneProgress = 0.1f;
static constexpr float BattleSceneProgress = 0.6f;

bool SceneChangeManager::IsBuildAppinScene(const std::string& scene_name) {
  return scene_name == SceneName_AppInit || scene_name == SceneName_AppStart || scene_name == SceneName_Login ||
         scene_name == SceneName_Empty;
}

std::string SceneChangeManager::GetSceneName(SceneState state) {
  switch (state) {
    case SceneState::Init: return SceneName_AppInit;
    case SceneState::Start: return SceneName_AppStart;
    case SceneState::Login: return SceneName_Login;
    case SceneState::Loading: return SceneName_Empty;
    case SceneState::None: break;
  }
  return "";
}

void SceneChangeManager::Direct_LoadScene(const std::string& scene_name, SceneState scene_state) {
  Instance().nowScene = scene_state;
  if (!IsBuildAppinScene(scene_name)) {
    AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
    core.LoadBundle_WithAllDependencies(core.FindAssetBundleName_FromUniqueAssetName(scene_name));
  }
  if (!engine::Scenes::Load(scene_name)) Instance().RestartAfterFailure(scene_name);
}

// Stops a scene change that is still running, and starts the new one.
void SceneChangeManager::LoadScene(const std::string& scene_name) {
  StopRoutines();
  StartRoutine(ChangeToScene(scene_name));
}

void SceneChangeManager::LoadScene(const std::string& scene_name, const std::string& additive_scene_name) {
  StopRoutines();
  StartRoutine(ChangeToTwoScenes(scene_name, additive_scene_name));
}

Routine SceneChangeManager::LoadAddScene(std::string) { co_await NextFrame{}; }

Routine SceneChangeManager::LoadSceneAsync(
    std::string scene_name, bool additive, float progress_at_end, Action<bool> set_loaded) {
  set_loaded(false);
  if (scene_name.empty()) co_return;
  if (!IsBuildAppinScene(scene_name)) {
    AssetBundleManagerCore& core = AssetBundleManager::Instance().Core;
    co_await core.LoadBundle_WithAllDependencies_Async(core.FindAssetBundleName_FromUniqueAssetName(scene_name));
  }
  const Shared<engine::SceneLoad> load = engine::Scenes::LoadOverFrames(scene_name, additive);
  if (!load) co_return;
  const bool shows_progress = UI().SetPrepareProgressStep(progress_at_end);
  while (!load->done) {
    if (shows_progress) UI().SetLoadingProgress(load->progress);
    co_await NextFrame{};
  }
  if (shows_progress) UI().SetLoadingProgress(1);
  set_loaded(!load->failed);
}

static void DeleteLobbyIfOpen() {
  if (UI().currentUI == CurrentUIType::Lobby) UI().DeleteLobbyUI();
}

static void ClosePages() {
  PageUI::pageStack.clear();
  // Destroys the tutorial's page. This page lies on UnderCanvas, which survives scene changes, so the page would cover
  // the next scene.
  TutorialAgent::Reset();
  if (TooltipManager::IsInstancing() && TooltipManager::Instance().IsShown())
    TooltipManager::Instance().CheckTooltip = true;  // closes the tooltip
}

static void StopMotionsAndUnloadAssets() {
  Motion::KillAll();
  ResourceManager::Instance().Clear();
  engine::Resources::UnloadUnused();
}

void SceneChangeManager::OnSceneEntered(const std::string& scene_name) {
  if (scene_name != SceneName_Lobby && scene_name != SceneName_Battle) return;
  VeltraneApp::Instance().SetFrameRate(DeviceConfigManager::Instance().GetInt("FPS", 60));
  UI().currentUI = scene_name == SceneName_Lobby ? CurrentUIType::Lobby : CurrentUIType::Battle;
}

void SceneChangeManager::RestartAfterFailure(const std::string& scene_name) {
  engine::LogError("scene " + scene_name + " could not be loaded");
  loading = false;
  UI().StopTransitions();
  VeltraneApp::Instance().RestartAfterDamagedContent(scene_name);
}

Routine SceneChangeManager::ChangeToScene(std::string scene_name) {
  const Action<bool> set_loaded{this, [this](bool success) { Success_loading = success; }};
  loading = true;
  co_await UI().SceneLoadingUI();
  co_await LoadSceneAsync(SceneName_Empty, /*additive=*/false, EmptySceneProgress, set_loaded);

  ObjectPoolManager::Instance().ClearManager();
  DeleteLobbyIfOpen();
  Popups().RemovePopupAll();
  StopMotionsAndUnloadAssets();
  ClosePages();
  Network().SendRequestNowServerTime();

  co_await LoadSceneAsync(scene_name, /*additive=*/false, 1, set_loaded);
  if (!Success_loading) {
    RestartAfterFailure(scene_name);
    co_return;
  }
  co_await NextFrame{};
  co_await NextFrame{};
  OnSceneEntered(scene_name);
  // Guarded catches exceptions, so that the loading screen is closed in any case.
  if (scene_name == SceneName_Lobby) engine::Guarded([&] { UI().OnLobbyLoadComplete(); });
  co_await UI().SceneLoadingUIFadeOut();
  loading = false;
}

Routine SceneChangeManager::ChangeToTwoScenes(std::string scene_name, std::string additive_scene_name) {
  const Action<bool> set_loaded{this, [this](bool success) { Success_loading = success; }};
  loading = true;
  co_await UI().SceneLoadingUI();
  co_await LoadSceneAsync(SceneName_Empty, /*additive=*/false, EmptySceneProgress, set_loaded);

  DeleteLobbyIfOpen();
  ClosePages();
  Popups().RemovePopupAll();
  ObjectPoolManager::Instance().ClearManager();
  StopMotionsAndUnloadAssets();
  Network().SendRequestNowServerTime();

  co_await LoadSceneAsync(scene_name, /*additive=*/false, BattleSceneProgress, set_loaded);
  if (!Success_loading) {
    RestartAfterFailure(scene_name);
    co_return;
  }
  if (scene_name == SceneName_Battle) PreloadBattle();
  co_await LoadSceneAsync(additive_scene_name, /*additive=*/true, 1, set_loaded);
  if (!Success_loading) {
    RestartAfterFailure(additive_scene_name);
    co_return;
  }
  co_await NextFrame{};
  co_await NextFrame{};
  ObjectPoolManager::Instance().PreLoadEnd();
  const engine::Rect area = engine::Device::safe_area;
  const bool is_tall_screen = area.height > 2.2f * area.width;
  if (const Ref<Camera> camera = engine::Camera::Main()) camera->fieldOfView = is_tall_screen ? 75.f : 70.f;
  OnSceneEntered(scene_name);
  co_await UI().SceneLoadingUIFadeOut();
  engine::Scenes::Merge(additive_scene_name);
  loading = false;
}

void SceneChangeManager::RebootLoadScene() {
  StopRoutines();
  UI().StopTransitions();
  TutorialAgent::Reset();  // ends the tutorial, which refers to objects of the old scene
  engine::Scenes::Active().SetActive(false);
  // Only hides the popups, since one of their buttons may have called this function. ResetManager destroys them later.
  const auto popups = Popups().PopupCached;  // a copy, since hiding a popup may run callbacks that change PopupCached
  for (const auto& [_, popup] : popups)
    if (popup) popup->SetActive(false);
  StartRoutine(Restart());
}

Routine SceneChangeManager::Restart() {
  loading = true;
  co_await LoadSceneAsync(
      SceneName_Empty, /*additive=*/false, 1, {this, [this](bool success) { Success_loading = success; }});
  VeltraneApp::Instance().ResetManager();
  if (!Success_loading) {
    RestartAfterFailure(SceneName_Empty);
    co_return;
  }
  loading = false;
  Direct_LoadScene(SceneName_AppStart, SceneState::Start);
}
