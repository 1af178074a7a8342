#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// A widget that reacts to touches or drags, and a point on the screen where nothing covers it.
struct Place {
  const SceneObject* object;
  Vector2 at;
};
// All such widgets. `part` chooses the point within a widget, and gives a number from 0 to 1 for each axis.
std::vector<Place> TouchableWidgets(const std::function<float()>& part);

std::string PathOf(const SceneObject& object);

}  // namespace tests
