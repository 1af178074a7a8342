#pragma once
#include "ui/tooltip.h"

// Values below 900 equal those of UserItemType; the last two exist only for icons.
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

// Base of all icons. Stores where the icon's tooltip opens.
class Icon : public Component {
 public:
  int ID = 0;                                                  // of what the icon shows, such as an item or a badge
  SpriteAlignment tooltipPos = SpriteAlignment::TopLeft;       // point of the icon at which the tooltip opens
  SpriteAlignment tooltipPivot = SpriteAlignment::BottomLeft;  // point of the tooltip that lies at tooltipPos
  std::string string_ID;             // key of the tooltip's text, for icons that show no item, monster or card class
  Ref<Rectangle> BackRectTransform;  // area to which tooltipPos refers; by default the icon's own area

  virtual void OnClick() {}
  Vector3 GetTooltipWorldPos() const;
};
