#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Shows a small effect where the player touches the screen.
class TouchEffect : public Component {
 public:
  Ref<SceneObject> TouchEffectObj;  // the original effect; it stays hidden, and its copies in TouchEffectList are shown
  Ref<Camera> camera;               // the camera that draws the effect; can be empty
  List<Ref<SceneObject>> TouchEffectList;
  int touchEffectIndex = 0;  // index of the copy that the next touch plays

  void OnStart() override;
  void OnFrame() override;
};
