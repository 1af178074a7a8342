#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// A widget that reacts to touches or drags.
struct TouchableWidget {
  const SceneObject* object;
  Vector2 point;  // a point on the screen where nothing covers the widget
};
// Chooses a random point in each widget on the screen. Returns the widgets that nothing covers at this point. So a
// partly covered widget may be left out. `random_fraction` returns a number from 0 to 1.
std::vector<TouchableWidget> TouchableWidgets(const std::function<float()>& random_fraction);

std::string PathOf(const SceneObject& object);  // such as "LobbyScene/AttendanceCheckUI/Board"; without the root

}  // namespace tests
