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
Vector2 PointOf(SpriteAlignment alignment);  // in fractions, from the bottom left

// A bubble beside the icon that opened it. Each kind fills itself, stores the pivot, shows itself and takes its place.
class Tooltip : public Component {
 public:
  Ref<Picture> BackImage;
  Ref<Rectangle> TooltipRectTransform;                         // the object's own unless the template names another
  SpriteAlignment tooltipPivot = SpriteAlignment::BottomLeft;  // its point that lies on the position
  bool AutoPos = true;                                         // it is kept on the screen

  virtual void SetToolTip(int /*id*/, Vector3 /*position*/, SpriteAlignment /*pivot*/) {}
  virtual void SetToolTip(const std::string& /*text*/, Vector3 /*position*/, SpriteAlignment /*pivot*/) {}
  virtual void Deactive() { SetShown(false); }

  void SetPos(Vector3 position);  // in the world, as seen on the page
  Rectangle& area() const { return TooltipRectTransform ? *TooltipRectTransform : *object().rectangle(); }

 protected:
  static void PutOver(SceneObject& part, Vector3 position);  // what is there on the page
};

class TextTooltip : public Tooltip {
 public:
  Ref<Label> Text;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& text, Vector3 position, SpriteAlignment pivot) override;
};

// A support card that the tooltip of a character lists.
struct TooltipCardSupportInfo {
  int SupportCardID = 0, SupportCardGrade = 0, SupportCardLevel = 0;
};
