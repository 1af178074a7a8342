#include "ui/today.h"

#include "engine/engine.h"

static void Tell(const SceneObject& object) {
  if (!object.active()) return;
  if (auto* shows = object.Get<ShowsToday>()) engine::Guarded([=] { shows->RefreshToday(); });
  for (const Ref<SceneObject> child :
      engine::List<Ref<SceneObject>>(object.children().begin(), object.children().end()))
    if (child) Tell(*child);
}

void TellTodayChanged() { Tell(SceneObject::Root()); }
