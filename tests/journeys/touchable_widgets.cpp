#include "tests/journeys/touchable_widgets.h"

#include "engine/draw.h"
#include "engine/input.h"

using engine::DragTarget, engine::Input, engine::PointerTarget;

namespace tests {

std::vector<Place> TouchableWidgets(const std::function<float()>& part) {
  std::vector<Place> places;
  for (const Canvas* canvas : Canvas::InOrder())
    engine::Walk(*canvas, [&](Component& one, const engine::Look& look) {
      if (!look.touchable || !(dynamic_cast<PointerTarget*>(&one) || dynamic_cast<DragTarget*>(&one))) return;
      const auto& [x, y, width, height] = look.area;
      places.push_back({&one.object(), look.projection.Point({x + width * part(), y + height * part(), 0})});
    });
  std::erase_if(places, [](const Place& place) {
    const SceneObject* touched = Input::TouchableAt(place.at);
    while (touched && touched != place.object) touched = touched->parent();
    return !touched;
  });
  return places;
}

std::string PathOf(const SceneObject& object) {
  const SceneObject* parent = object.parent();
  return parent && parent->parent() ? PathOf(*parent) + "/" + object.name : object.name;
}

}  // namespace tests
