#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// Shows a log on the screen.
class LogScript : public Component {
 public:
  Ref<SceneObject> scrollLog, logView;
  Ref<Label> logText;
  bool isShowing = false;

  void Log(const std::string& message) { Log("", message); }
  void Log(const std::string& tag, const std::string& message);
  void ShowHideLog();
  void ClearLog();
  void AddEnter();  // adds an empty line, and scrolls to the end

  void OnStart() override;
};
