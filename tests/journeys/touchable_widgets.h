#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// A widget that reacts to touches or drags, and a point on the screen where nothing covers it.
struct Place {
  const SceneObject* object;
  Vector2 at;
};
// Finds all such widgets. For each of them, `fraction` is called twice and chooses the point: a horizontal and a
// vertical position, from 0 to 1.
std::vector<Place> TouchableWidgets(const std::function<float()>& fraction);

std::string PathOf(const SceneObject& object);

}  // namespace tests
