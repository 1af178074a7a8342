#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Shows a small effect where the player touches the screen.
class TouchEffect : public Component {
 public:
  Ref<SceneObject> TouchEffectObj;  // is copied
  Ref<Camera> camera;               // none: it lies over everything
  List<Ref<SceneObject>> TouchEffectList;
  int touchEffectIndex = 0;  // of the copy that comes next, also when it still plays

  void OnStart() override;
  void OnFrame() override;
};
