#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// A widget that reacts to touches or drags.
struct TouchableWidget {
  const SceneObject* object;
  Vector2 point;  // a point on the screen where nothing covers the widget
};
// Chooses a point in each widget on the screen, and returns the widgets that nothing covers at their point. `fraction`
// returns a number from 0 to 1, first for the point's horizontal position in the widget, then for the vertical one.
std::vector<TouchableWidget> TouchableWidgets(const std::function<float()>& fraction);

std::string PathOf(const SceneObject& object);  // such as "LobbyScene/AttendanceCheckUI/Board"; without the root

}  // namespace tests
