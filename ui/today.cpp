#include "ui/today.h"

#include "engine/engine.h"

static void Tell(const SceneObject& object) {
  if (!object.active()) return;
  for (const auto& component : object.components())
    if (auto* shows = dynamic_cast<ShowsToday*>(component.get())) {
      engine::Guarded([=] { shows->RefreshToday(); });
      break;
    }
  for (const Ref<SceneObject> child :
      engine::List<Ref<SceneObject>>(object.children().begin(), object.children().end()))
    if (child) Tell(*child);
}

void RefreshDailyContent() { Tell(SceneObject::Root()); }
