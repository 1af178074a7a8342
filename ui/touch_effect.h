#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Shows a small effect where the player touches the screen.
class TouchEffect : public Component {
 public:
  Ref<SceneObject> TouchEffectObj;  // the original, of which copies are played
  Ref<Camera> camera;               // empty if the effect lies over everything
  List<Ref<SceneObject>> TouchEffectList;
  int touchEffectIndex = 0;  // next copy to play, even if it is still playing

  void OnStart() override;
  void OnFrame() override;
};
