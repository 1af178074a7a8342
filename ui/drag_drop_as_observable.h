#pragma once
#include "engine/control.h"
#include "engine/engine.h"

// Lets the player drag `_owner`, which then follows the pointer.
class DragDropAsObservable : public Component {
 public:
  Ref<SceneObject> _owner;

  void OnStart() override;
};
