#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Lives for the whole run, hosts the routines that have no component of their own, and starts the application once.
class AppInit : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppInit";
  static inline Ref<AppInit> instance;
  static inline bool ShowFrameLog = false;  // shows the frame rate in the top left corner

  float deltaTime = 0;  // smoothed frame time in seconds
  bool IsInit = false;

  static Ref<AppInit> Instance() { return instance; }
  SceneObject& MyTransform() { return object(); }

  void InitOnce();
  void AddExceptionHandler();  // shows each caught exception in a popup
  void SendLog(const std::string& msg, const std::string& stackTrace);
  static void Create_Instance_ForEditor() {}
  void AuthorizationTrackingReceived(int) {}

  void OnCreated() override;
  void OnStart() override;
  void OnFrame() override;
  void OnQuit() override;

 private:
  void ShowFrameRate();

  Ref<Label> frame_rate_;
};
