#include "ui/today.h"

#include "engine/engine.h"

static void RefreshVisible(const SceneObject& object) {
  if (!object.active()) return;
  for (const auto& component : object.components())
    if (auto* daily = dynamic_cast<ShowsToday*>(component.get())) {
      engine::Guarded([=] { daily->RefreshToday(); });
      break;
    }
  // A copy with references, since RefreshToday may add and destroy objects.
  const engine::List<Ref<SceneObject>> children(object.children().begin(), object.children().end());
  for (const Ref<SceneObject>& child : children)
    if (child) RefreshVisible(*child);
}

void RefreshDailyContent() { RefreshVisible(SceneObject::Root()); }
