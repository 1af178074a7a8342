#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A point of a rectangle.
enum class SpriteAlignment {
  Center,
  TopLeft,
  TopCenter,
  TopRight,
  LeftCenter,
  RightCenter,
  BottomLeft,
  BottomCenter,
  BottomRight,
  Custom
};
Vector2 PointOf(SpriteAlignment alignment);  // from (0, 0) at the bottom left to (1, 1) at the top right

// A bubble beside the icon that opened it.
class Tooltip : public Component {
 public:
  Ref<Picture> BackImage;
  Ref<Rectangle> TooltipRectTransform;                         // the bubble; if empty, the whole object is the bubble
  SpriteAlignment tooltipPivot = SpriteAlignment::BottomLeft;  // the point of the bubble that touches the icon
  bool AutoPos = true;                                         // moves the tooltip if it would leave the screen

  // Fills, places and shows the bubble. Some kinds of tooltip ignore `position` or `pivot`.
  virtual void SetToolTip(int /*id*/, Vector3 /*position*/, SpriteAlignment /*pivot*/) {}
  virtual void SetToolTip(const std::string& /*text_key*/, Vector3 /*position*/, SpriteAlignment /*pivot*/) {}
  virtual void Deactive() { SetObjectActive(false); }

  void SetPos(Vector3 position);  // puts the bubble at this world position of the current page
  Rectangle& area() const { return TooltipRectTransform ? *TooltipRectTransform : *object().rectangle(); }

 protected:
  // Moves `part` to the place on the screen that has the world position `position` on the current page. Tooltips lie on
  // another canvas, on which the same place can have another world position.
  static void MoveToPagePosition(SceneObject& part, Vector3 position);
};

class TextTooltip : public Tooltip {
 public:
  Ref<Label> Text;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text_key, Vector3 position, SpriteAlignment pivot) override;
};

// A support card, which strengthens a character. The character's tooltip lists it.
struct TooltipCardSupportInfo {
  int SupportCardID = 0, SupportCardGrade = 0, SupportCardLevel = 0;
};
