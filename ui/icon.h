#pragma once
#include "ui/tooltip.h"

// Up to 900 an item's type; the last two are icons only.
enum class IconType {
  None = 0,
  Gold = 1,
  Cash = 2,
  ChargedCash = 3,
  QuestPoint = 11,
  HonorPoint = 12,
  RoyalPassPoint = 13,
  MasteryPoint = 14,
  EXP = 15,
  Trophy = 21,
  Card = 101,
  CardPack = 102,
  Emoticon = 103,
  Avatar = 104,
  Monster = 900,
  CardClass = 999,
};

// Base of all icons: what they show, and where their tooltip opens.
class Icon : public Component {
 public:
  int ID = 0;
  SpriteAlignment tooltipPos = SpriteAlignment::TopLeft;       // the icon's point at which it opens
  SpriteAlignment tooltipPivot = SpriteAlignment::BottomLeft;  // the tooltip's point that lies there
  std::string string_ID;                                       // text of the tooltip when it has nothing else to tell
  Ref<Rectangle> BackRectTransform;                            // none: the icon's own area

  virtual void OnClick() {}
  Vector3 GetTooltipWorldPos() const;
};
