#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "ui/icon.h"

namespace TBL {
struct BADGEDATA;
}

// An honour on a player's profile, perhaps with the rank that it was won with.
class BadgeIcon : public Icon {
 public:
  using CheckedPos = Event<Ref<BadgeIcon>>;

  Ref<Picture> badgeImage, BG;
  Ref<SceneObject> BadgeOption;
  Ref<Label> BadgeOptionValue;
  CheckedPos checkPos;  // before its tooltip opens: whoever lists it can bring it into view

  void SetBadgeIcon(const TBL::BADGEDATA& data, int value);
  void OnClick() override;
};

// A larger copy of the badge, over it, and what it was given for.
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
