#include "ui/scrolling.h"

#include "engine/layout.h"

float Centered(const ScrollView& scroll, const SceneObject& part) {
  SceneObject& content = scroll.content->object();
  engine::Arrange(content);
  const engine::Rect area = engine::AreaOf(content), view = engine::AreaOf(scroll.object()), own = engine::AreaOf(part);
  const engine::Vector3 middle = engine::WorldPoint(part, {0, own.y + own.height / 2, 0});
  const float above_end = engine::LocalPoint(content, middle).y - area.y;
  return std::clamp((above_end - view.height / 2) / std::max(area.height - view.height, 1.f), 0.f, 1.f);
}

void ScrollIntoView(ScrollView& scroll, const SceneObject& part) {
  const engine::Rect view = engine::AreaOf(scroll.object()), own = engine::AreaOf(part);
  const auto height = [&](float y) {
    return engine::LocalPoint(scroll.object(), engine::WorldPoint(part, {0, y, 0})).y - view.y;
  };
  const float above = height(own.y + own.height) - view.height, below = height(own.y);
  const float beyond = above > 0 ? above : std::min(below, 0.f);
  const float room = engine::AreaOf(scroll.content->object()).height - view.height;
  if (room > 0 && beyond != 0) scroll.SetVertical(scroll.position().y + beyond / room);
}
