#pragma once
#include <functional>

#include "engine/engine.h"

namespace tests {

// What answers a touch or a drag, each at a point where nothing else lies over it. `part` says where in a widget: 0
// to 1.
struct Place {
  const SceneObject* object;
  Vector2 at;
};
std::vector<Place> InReach(const std::function<float()>& part);

std::string PathOf(const SceneObject& object);

}  // namespace tests
