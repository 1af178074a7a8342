#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "ui/icon.h"

namespace TBL {
struct BADGEDATA;
}

// A badge on a player's profile. Some badges also show the rank for which they were awarded.
class BadgeIcon : public Icon {
 public:
  using CheckedPos = Event<Ref<BadgeIcon>>;

  Ref<Picture> badgeImage, BG;
  Ref<SceneObject> BadgeOption;  // shows the rank
  Ref<Label> BadgeOptionValue;
  CheckedPos checkPos;  // raised when the player presses the badge; the profile then scrolls to it

  void SetBadgeIcon(const TBL::BADGEDATA& badge, int rank);  // `rank` is 0 for a badge without a rank
  void OnClick() override;
};

// Shows a larger copy of a badge in front of the badge itself, and a text that says for what it was awarded.
class BadgeTooltip : public Tooltip {
 public:
  Ref<BadgeIcon> badgeIcon;
  Ref<Rectangle> rectTransform;
  Ref<Label> msg;

  using Tooltip::SetToolTip;
  // Does nothing, since this tooltip can only describe a BadgeIcon.
  void SetToolTip(const std::string&, Vector3, SpriteAlignment) override {}
  // `anchor` is the world position of the tooltip, and `icon_position` that of the larger copy.
  void SetToolTip(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 icon_position, SpriteAlignment pivot);

 private:
  Routine Open(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 icon_position, SpriteAlignment pivot);
};
