#include "tests/journeys/touchable_widgets.h"

#include "engine/draw.h"
#include "engine/input.h"

using engine::DragTarget, engine::Input, engine::PointerTarget;

namespace tests {

std::vector<TouchableWidget> TouchableWidgets(const std::function<float()>& random_fraction) {
  std::vector<TouchableWidget> widgets;
  for (const Canvas* canvas : Canvas::InOrder())
    engine::VisitVisibleComponents(*canvas, [&](Component& component, const engine::Look& look) {
      if (!look.touchable || !(dynamic_cast<PointerTarget*>(&component) || dynamic_cast<DragTarget*>(&component)))
        return;
      const auto& [x, y, width, height] = look.area;
      widgets.push_back({&component.object(),
          look.projection.Point({x + width * random_fraction(), y + height * random_fraction(), 0})});
    });
  // Removes the widgets whose random point is covered by another object, except by a descendant of the widget.
  std::erase_if(widgets, [](const TouchableWidget& widget) {
    const SceneObject* touched = Input::TouchableAt(widget.point);
    while (touched && touched != widget.object) touched = touched->parent();
    return !touched;
  });
  return widgets;
}

std::string PathOf(const SceneObject& object) {
  const SceneObject* parent = object.parent();
  const bool is_parent_in_path = parent && parent->parent();  // the root, which has no parent, is left out
  return is_parent_in_path ? PathOf(*parent) + "/" + object.name : object.name;
}

}  // namespace tests
