#pragma once
#include "core/tween.h"

// Starts the managers that live for the whole run, at every start and restart, while the intro plays.
class AppStart : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppStart";

  Ref<Tween> EndTween;  // animates the intro; when it ends, the login scene is loaded
  Ref<SceneObject> UIObj;

  void NextStep();

  void OnStart() override;
};
