#pragma once
#include "core/singleton_mono.h"

enum class SceneState { None = -1, Init, Start, Login, Loading };

// Changes scenes. Use LoadScene for the lobby and battles: it shows the loading screen, and releases the assets of the
// previous scene. Direct_LoadScene is for the scenes at the start of the game.
class SceneChangeManager : public CSingletonMono<SceneChangeManager> {
 public:
  static constexpr const char* SceneName_AppInit = "AppInit";
  static constexpr const char* SceneName_AppStart = "AppStart";
  static constexpr const char* SceneName_Login = "Login";
  static constexpr const char* SceneName_Empty = "scene_empty";
  static constexpr const char* SceneName_Lobby = "LobbyScene";
  static constexpr const char* SceneName_Battle = "BattleScene";

  SceneState nowScene = SceneState::None;  // the last scene that Direct_LoadScene loaded; LoadScene doesn't change it
  bool loading = false;                    // true while LoadScene changes the scene, and during a restart

  static void Direct_LoadScene(const std::string& scene_name, SceneState scene_state);  // without a loading screen
  static bool IsBuildAppinScene(const std::string& scene_name);  // true if the scene is built into the program
  static SceneState GetNowScene() { return Instance().nowScene; }
  static std::string GetSceneName(SceneState state);

  void LoadScene(const std::string& scene_name);
  void LoadScene(const std::string& scene_name, const std::string& additive_scene_name);
  void RebootLoadScene();                        // restarts the game
  Routine LoadAddScene(std::string scene_name);  // called by the simulator, but loads nothing at present
  // Loads a scene, and fills the loading bar up to `progress_at_end` (0 ... 1). Calls `set_loaded` with false at the
  // start, and with true when the scene has been loaded. If loading fails, never calls it with true.
  Routine LoadSceneAsync(std::string scene_name, bool additive, float progress_at_end, Action<bool> set_loaded);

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
