#include "ui/daily_content.h"

#include "engine/engine.h"

static void RefreshVisible(const SceneObject& object) {
  if (!object.active()) return;
  for (const auto& component : object.components())
    if (auto* daily = dynamic_cast<ShowsDailyContent*>(component.get())) {
      engine::Guarded([=] { daily->RefreshDailyContent(); });
      break;
    }
  // A copy of the list, since RefreshDailyContent may add and destroy children.
  const engine::List<Ref<SceneObject>> children(object.children().begin(), object.children().end());
  for (const Ref<SceneObject>& child : children)
    if (child) RefreshVisible(*child);
}

void RefreshDailyContent() { RefreshVisible(SceneObject::Root()); }
