#include "ui/drag_drop_as_observable.h"

COMPONENT(DragDropAsObservable, Component) { OPTIONAL(_owner) }

// `_owner` is the object that the player drags.
void DragDropAsObservable::OnStart() {
  if (!_owner) return;
  const Ref trigger = _owner->Get<engine::DragTrigger>();
  (trigger ? *trigger : _owner->Add<engine::DragTrigger>()).Dragged.Add({this, [this](engine::PointerEvent event) {
    engine::SetWorldPosition(*_owner, {event.position.x, event.position.y, 0});
  }});
}
