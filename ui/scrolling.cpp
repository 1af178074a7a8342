#include "ui/scrolling.h"

#include "engine/layout.h"

float CenteredScrollPosition(const ScrollView& scroll, const SceneObject& part) {
  SceneObject& content = scroll.content->object();
  engine::Arrange(content);
  const engine::Rect content_area = engine::AreaOf(content);
  const engine::Rect view = engine::AreaOf(scroll.object());
  const engine::Rect part_area = engine::AreaOf(part);
  const engine::Vector3 middle = engine::WorldPoint(part, {0, part_area.y + part_area.height / 2, 0});
  const float height_in_content = engine::LocalPoint(content, middle).y - content_area.y;
  return std::clamp((height_in_content - view.height / 2) / std::max(content_area.height - view.height, 1.f), 0.f, 1.f);
}

void ScrollIntoView(ScrollView& scroll, const SceneObject& part) {
  const engine::Rect view = engine::AreaOf(scroll.object()), part_area = engine::AreaOf(part);
  const auto height_above_view_bottom = [&](float y) {
    return engine::LocalPoint(scroll.object(), engine::WorldPoint(part, {0, y, 0})).y - view.y;
  };
  const float top_above_view_top = height_above_view_bottom(part_area.y + part_area.height) - view.height;
  const float bottom_above_view_bottom = height_above_view_bottom(part_area.y);
  // How far to scroll up, or down if negative; 0 if the whole part is in view.
  const float distance = top_above_view_top > 0 ? top_above_view_top : std::min(bottom_above_view_bottom, 0.f);
  const float scroll_range = engine::AreaOf(scroll.content->object()).height - view.height;
  if (scroll_range > 0 && distance != 0) scroll.SetVerticalPosition(scroll.position().y + distance / scroll_range);
}
