#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// A widget that reacts to touches or drags.
struct TouchableWidget {
  const SceneObject* object;
  Vector2 point;  // a point on the screen where nothing covers the widget
};
// Finds the widgets on the screen that react to touches or drags. `fraction` chooses a point in each: it is called for
// the horizontal and for the vertical position within the widget, and returns numbers from 0 to 1. If something covers
// the widget at this point, the widget is left out.
std::vector<TouchableWidget> TouchableWidgets(const std::function<float()>& fraction);

std::string PathOf(const SceneObject& object);  // such as "LobbyScene/AttendanceCheckUI/Board"; without the root

}  // namespace tests
