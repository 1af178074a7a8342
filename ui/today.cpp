#include "ui/today.h"

#include "engine/engine.h"

static void RefreshVisible(const SceneObject& object) {
  if (!object.active()) return;
  for (const auto& component : object.components())
    if (auto* daily = dynamic_cast<ShowsToday*>(component.get())) {
      engine::Guarded([=] { daily->RefreshToday(); });
      break;
    }
  for (const Ref<SceneObject> child :
      engine::List<Ref<SceneObject>>(object.children().begin(), object.children().end()))
    if (child) RefreshVisible(*child);
}

void RefreshDailyContent() { RefreshVisible(SceneObject::Root()); }
