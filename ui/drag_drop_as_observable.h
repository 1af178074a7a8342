#pragma once
#include "engine/control.h"
#include "engine/engine.h"

// Makes an object follow the pointer that drags it.
class DragDropAsObservable : public Component {
 public:
  Ref<SceneObject> _owner;

  void OnStart() override;
};
