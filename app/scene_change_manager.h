#pragma once
#include "core/singleton_mono.h"

enum class SceneState { None = -1, Init, Start, Login, Loading };

// Changes scenes. The start-up scenes are loaded directly. The lobby and battles are loaded behind the loading screen,
// by way of the empty scene, where everything that the previous scene left behind is released.
class SceneChangeManager : public CSingletonMono<SceneChangeManager> {
 public:
  static constexpr const char* SceneName_AppInit = "AppInit";
  static constexpr const char* SceneName_AppStart = "AppStart";
  static constexpr const char* SceneName_Login = "Login";
  static constexpr const char* SceneName_Empty = "scene_empty";
  static constexpr const char* SceneName_Lobby = "LobbyScene";
  static constexpr const char* SceneName_Battle = "BattleScene";

  SceneState nowScene = SceneState::None;
  bool loading = false;  // true during a change behind the loading screen and during a restart

  static void Direct_LoadScene(const std::string& scene_name, SceneState scene_state);
  static bool IsBuildAppinScene(const std::string& scene_name);
  static SceneState GetNowScene() { return Instance().nowScene; }
  static std::string GetSceneName(SceneState state);

  void LoadScene(const std::string& scene_name);
  void LoadScene(const std::string& scene_name, const std::string& scene_name2);
  void RebootLoadScene();
  Routine LoadAddScene(std::string scene_name);
  // Loads one scene. Calls `result` with false at once, and with true when the scene has been loaded.
  Routine LoadSceneAsync(std::string scene_name, bool additive, float loding_target_guage_value, Action<bool> result);

  SceneState NowScene() const { return nowScene; }
  void NowScene(SceneState state) { nowScene = state; }
  bool IsLoading() const { return loading; }

 private:
  Routine ChangeToScene(std::string scene_name);
  Routine ChangeToTwoScenes(std::string scene_name, std::string scene_name2);
  Routine Restart();
  void OnSceneEntered(const std::string& scene_name);
  void RestartAfterFailure(const std::string& scene_name);

  bool Success_loading = false;  // whether the latest LoadSceneAsync loaded its scene
};
