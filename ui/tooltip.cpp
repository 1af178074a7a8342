#include "ui/tooltip.h"

#include "tables/text_tables.h"
#include "ui/ui_manager.h"

COMPONENT(Tooltip, Component) { OPTIONAL(BackImage, TooltipRectTransform, tooltipPivot, AutoPos) }
COMPONENT(TextTooltip, Tooltip) { FIELDS(Text) }

Vector2 RelativePoint(SpriteAlignment alignment) {
  switch (alignment) {
    case SpriteAlignment::Center: return {0.5f, 0.5f};
    case SpriteAlignment::TopLeft: return {0, 1};
    case SpriteAlignment::TopCenter: return {0.5f, 1};
    case SpriteAlignment::TopRight: return {1, 1};
    case SpriteAlignment::LeftCenter: return {0, 0.5f};
    case SpriteAlignment::RightCenter: return {1, 0.5f};
    case SpriteAlignment::BottomCenter: return {0.5f, 0};
    case SpriteAlignment::BottomRight: return {1, 0};
    case SpriteAlignment::BottomLeft:
    case SpriteAlignment::Custom: break;
  }
  return {0, 0};
}

void Tooltip::SetPos(Vector3 position) {
  area().pivot = RelativePoint(tooltipPivot);
  area().object().scale = Vector3{1, 1, 1};
  MoveToPagePosition(object(), position);
}

// The canvas of the tooltips has no camera. If the current page has one, the world positions on the two canvases
// differ, so `position` must be converted.
void Tooltip::MoveToPagePosition(SceneObject& part, Vector3 position) {
  if (UI().NowUICanvas && UI().NowUICanvas->EffectiveCamera()) {
    const Vector3 on_page = engine::LocalPoint(UI().NowUICanvas->object(), position);
    position = engine::WorldPoint(UI().UnderCanvas->object(), {on_page.x, on_page.y, 0});
  }
  engine::SetWorldPosition(part, position);
}

void TextTooltip::SetToolTip(const std::string& text_key, Vector3 position, SpriteAlignment pivot) {
  const auto row = TBL::STRINGTABLEDATA_TABLE::FindById(text_key);
  if (!row) return;
  Text->text = row->Description;
  tooltipPivot = pivot;
  SetObjectActive(true);
  SetPos(position);
}
