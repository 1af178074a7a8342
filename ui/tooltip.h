#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// A point of a rectangle: its centre, a corner, or the middle of a side.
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
// Returns the point as fractions of the width and height: (0, 0) is the bottom left corner, (1, 1) the top right one.
// For Custom, returns (0, 0).
Vector2 RelativePoint(SpriteAlignment alignment);

// A bubble with information about an icon. It opens beside the icon when the player touches the icon.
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

  void SetPos(Vector3 position);  // moves the bubble to this world position on the canvas of the current page
  Rectangle& area() const { return TooltipRectTransform ? *TooltipRectTransform : *object().rectangle(); }

 protected:
  // Moves `part` to a place on the current page. `position` is the world position of this place on the page's canvas.
  // This function converts it, since the canvas of the tooltips can have other world positions.
  static void MoveToPagePosition(SceneObject& part, Vector3 position);
};

class TextTooltip : public Tooltip {
 public:
  Ref<Label> Text;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text_key, Vector3 position, SpriteAlignment pivot) override;
};

// A support card of a character, as listed in the character's tooltip.
struct TooltipCardSupportInfo {
  int SupportCardID = 0, SupportCardGrade = 0, SupportCardLevel = 0;
};
