#pragma once
#include "core/tween.h"

// Initializes the managers that all later scenes use, and loads the login scene when the intro has ended. To restart
// the game, SceneChangeManager loads this scene again.
class AppStart : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppStart";

  Ref<Tween> EndTween;  // the animation of the intro; NextStep is called when it ends
  Ref<SceneObject> UIObj;

  void NextStep();

  void OnStart() override;
};
