#pragma once
#include "core/singleton_mono.h"

enum class SceneState { None = -1, Init, Start, Login, Loading };

// Changes scenes. The start-up scenes are loaded directly. Before the lobby or a battle, the loading screen appears and
// the empty scene is loaded. Then the objects and assets of the previous scene are released, and the new scene is
// loaded.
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
  void LoadScene(const std::string& scene_name, const std::string& additive_scene_name);
  void RebootLoadScene();
  Routine LoadAddScene(std::string scene_name);
  // Loads one scene. Calls `result` with false at once, and with true when the scene has been loaded. Meanwhile, fills
  // the loading bar up to `progress_at_end`, from 0 to 1.
  Routine LoadSceneAsync(std::string scene_name, bool additive, float progress_at_end, Action<bool> result);

  SceneState NowScene() const { return nowScene; }
  void NowScene(SceneState state) { nowScene = state; }
  bool IsLoading() const { return loading; }

 private:
  Routine ChangeToScene(std::string scene_name);
  Routine ChangeToTwoScenes(std::string scene_name, std::string additive_scene_name);
  Routine Restart();
  void OnSceneEntered(const std::string& scene_name);
  void RestartAfterFailure(const std::string& scene_name);

  bool Success_loading = false;  // whether the latest LoadSceneAsync loaded its scene
};
