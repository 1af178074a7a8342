#include "lobby/badge_icon.h"

#include "engine/format.h"
#include "tables/avatar_tables.h"
#include "tables/text_tables.h"
#include "ui/tooltip_manager.h"

COMPONENT(BadgeIcon, Icon) { FIELDS(badgeImage, BG, BadgeOption, BadgeOptionValue) }
COMPONENT(BadgeTooltip, Tooltip) { FIELDS(badgeIcon, rectTransform, msg) }

void BadgeIcon::SetBadgeIcon(const TBL::BADGEDATA& badge, int rank) {
  ID = badge.BadgeID;
  badgeImage->sprite = badge.BadgeIconPath;
  BadgeOption->SetActive(rank != 0);
  if (rank != 0) BadgeOptionValue->text = engine::Format("#{0}", rank);
  tooltipPos = SpriteAlignment::TopCenter;
  tooltipPivot = SpriteAlignment::BottomCenter;
  SetObjectActive(true);
}

void BadgeIcon::OnClick() {
  checkPos(this);
  if (const auto tooltip = TooltipManager::Instance().GetBadgeTooltip().As<BadgeTooltip>())
    tooltip->SetToolTip(this, GetTooltipWorldPos(), engine::WorldPosition(object()), SpriteAlignment::BottomCenter);
}

void BadgeTooltip::SetToolTip(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 icon_position, SpriteAlignment pivot) {
  TooltipManager::Instance().StartRoutine(Open(icon, anchor, icon_position, pivot));
}

Routine BadgeTooltip::Open(Ref<BadgeIcon> icon, Vector3 anchor, Vector3 icon_position, SpriteAlignment pivot) {
  static constexpr float OffScreen = 10'000;
  co_await NextFrame{};
  if (!icon) co_return;
  tooltipPivot = pivot;
  badgeIcon->badgeImage->sprite = *icon->badgeImage->sprite;
  badgeIcon->BadgeOption->SetActive(icon->BadgeOption->active());
  badgeIcon->BadgeOptionValue->text = *icon->BadgeOptionValue->text;
  const auto badge = TBL::BADGEDATA_TABLE::FindById(icon->ID);
  msg->text = badge ? TBL::Text(badge->BadgeText) : "";
  AutoPos = false;
  SetObjectActive(true);
  area().object().position = Vector3{OffScreen, 0, 0};  // hides the tooltip until its text is laid out
  co_await NextFrame{};
  area().object().position = Vector3{};
  SetPos(anchor);
  AutoPos = true;
  TooltipManager::Instance().CheckTooltipPos();
  MoveToPagePosition(badgeIcon->object(), icon_position);
}
