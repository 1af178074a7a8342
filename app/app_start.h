#pragma once
#include "core/tween.h"

// The first scene, also after a restart of the game. Creates the managers that all other scenes use, while the intro
// plays.
class AppStart : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppStart";

  Ref<Tween> EndTween;  // animates the intro; when it ends, the login scene is loaded
  Ref<SceneObject> UIObj;

  void NextStep();

  void OnStart() override;
};
