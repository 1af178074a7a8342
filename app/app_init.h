#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Starts the application. Since this component exists until the program ends, it also runs the routines that belong to
// no other component, such as HTTP requests.
class AppInit : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppInit";
  static inline Ref<AppInit> instance;
  static inline bool ShowFrameLog = false;  // shows the frame rate in the top left corner

  float deltaTime = 0;  // smoothed duration of a frame, in real seconds
  bool IsInit = false;

  static Ref<AppInit> Instance() { return instance; }
  SceneObject& MyTransform() { return object(); }

  void InitOnce();
  void AddExceptionHandler();  // not used; would show each error from engine::Report in a popup
  void SendLog(const std::string& msg, const std::string& stack_trace);  // only shows `msg` in a popup
  static void Create_Instance_ForEditor() {}
  void AuthorizationTrackingReceived(int) {}

  void OnCreated() override;
  void OnStart() override;
  void OnFrame() override;
  void OnQuit() override;

 private:
  void UpdateFrameRateLabel();

  Ref<Label> frame_rate_label_;
};
