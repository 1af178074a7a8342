#pragma once
#include "core/tween.h"

// While the intro plays, initializes the managers that all later scenes use. Then loads the login scene. When the game
// restarts, it begins here again.
class AppStart : public Component {
 public:
  static constexpr const char* SCENE_NAME = "AppStart";

  Ref<Tween> EndTween;  // the animation of the intro; NextStep is called when it ends
  Ref<SceneObject> UIObj;

  void NextStep();

  void OnStart() override;
};
