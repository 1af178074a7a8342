#include "ui/icon.h"

COMPONENT(Icon, Component) {
  OPTIONAL(ID, tooltipPos, tooltipPivot, string_ID, BackRectTransform)
  CALLS(OnClick)
}

Vector3 Icon::GetTooltipWorldPos() const {
  if (tooltipPos == SpriteAlignment::Custom) return {};
  const auto [bottom_left, top_left, top_right, _] =
      (BackRectTransform ? *BackRectTransform : *object().rectangle()).Corners();
  const Vector2 point = RelativePoint(tooltipPos);
  return {std::lerp(bottom_left.x, top_right.x, point.x), std::lerp(bottom_left.y, top_left.y, point.y), 0};
}
