#pragma once
#include "engine/control.h"
#include "engine/engine.h"

// Lets the player drag an object, which then follows the pointer.
class DragDropAsObservable : public Component {
 public:
  Ref<SceneObject> _owner;  // the object that the player drags

  void OnStart() override;
};
