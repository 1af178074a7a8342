#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Shows a small effect where the player touches the screen.
class TouchEffect : public Component {
 public:
  Ref<SceneObject> TouchEffectObj;  // the original effect, of which only copies are played
  Ref<Camera> camera;               // draws the effect; empty if the effect is drawn without a camera
  List<Ref<SceneObject>> TouchEffectList;
  int touchEffectIndex = 0;  // the next copy to play; restarts if it is still playing

  void OnStart() override;
  void OnFrame() override;
};
