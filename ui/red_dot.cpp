#include "ui/red_dot.h"

#include "tables/item_tables.h"

COMPONENT(RedDot, Component) {
  FIELDS(type)
  OPTIONAL(redotImage, RewardBG, RewardRecvText, RewardItemBG, RewardItemIcon, CountText, NewDot)
}

// Shows or hides only the picture itself. Its children, which may be other parts of the badge, don't change.
static void EnablePicture(const Ref<Picture>& picture, bool enabled) {
  if (picture) picture->SetEnabled(enabled);
}

static void Show(const Ref<Graphic>& part, bool shown) {
  if (part) part->SetObjectActive(shown);
}

void RedDot::ShowCount(bool shown) {
  if (CountText && CountValue > 0) CountText->text = std::to_string(CountValue);
  Show(CountText, shown);
}

void RedDot::ShowReward(bool shown) {
  EnablePicture(RewardBG, shown);
  Show(RewardRecvText, shown);
  Show(RewardItemBG, shown);
  Show(RewardItemIcon, shown);
}

void RedDot::UpdateRedDot(bool is_active, int count, int reward_item_id) {
  if (NewDot) NewDot->SetActive(false);
  EnablePicture(redotImage, is_active);
  CountValue = count;
  ShowCount(is_active);
  const bool has_reward = is_active && reward_item_id > 0;
  ShowReward(has_reward);
  const auto item = has_reward ? TBL::ITEMIMAGEDATA_TABLE::FindById(reward_item_id) : nullptr;
  if (item && RewardItemIcon) RewardItemIcon->sprite = item->Classicon;
}

void RedDot::UpdateNewDot() {
  if (NewDot) NewDot->SetActive(true);
  EnablePicture(redotImage, false);
  ShowCount(false);
  ShowReward(false);
}
