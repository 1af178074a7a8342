#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "ui/icon.h"

namespace TBL {
struct BADGEDATA;
}

// A badge on a player's profile, optionally with the rank for which it was awarded.
class BadgeIcon : public Icon {
 public:
  using CheckedPos = Event<Ref<BadgeIcon>>;

  Ref<Picture> badgeImage, BG;
  Ref<SceneObject> BadgeOption;
  Ref<Label> BadgeOptionValue;
  CheckedPos checkPos;  // called before the tooltip opens, so that the list can scroll to the badge

  void SetBadgeIcon(const TBL::BADGEDATA& data, int value);
  void OnClick() override;
};

// Shows a larger copy of a badge in front of it, and what it was awarded for.
class BadgeTooltip : public Tooltip {
 public:
  Ref<BadgeIcon> badgeIcon;
  Ref<Rectangle> rectTransform;
  Ref<Label> msg;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string&, Vector3, SpriteAlignment) override {}
  void SetToolTip(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 iconPosition, SpriteAlignment pivot);

 private:
  Routine Open(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 icon_position, SpriteAlignment pivot);
};
