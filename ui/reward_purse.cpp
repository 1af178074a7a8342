#include "ui/reward_purse.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"

COMPONENT(RewardPurse, Component) { FIELDS(Icon, Flash, Text) }

static constexpr float SlideTime = 0.25f;   // seconds
static constexpr float HiddenOffset = 200;  // distance by which the purse moves up to disappear

Ref<RewardPurse> RewardPurse::Open(SceneObject& page, UserItemType type, int reward) {
  const char* const name = type == UserItemType::Gold ? "GoldPurse" : "JewelPurse";
  Ref<SceneObject> purse_object = page.Find(name);
  if (!purse_object) {
    purse_object = PrefabConstData::Make(name, page);
    if (!purse_object) return nullptr;
    purse_object->position = *purse_object->position + Vector3{0, HiddenOffset, 0};
  }
  RewardPurse& purse = *purse_object->Get<RewardPurse>();
  purse.type_ = type;
  purse.old_amount_ = std::max(0, ClampedDifference(purse.CurrentAmount(), reward));
  purse.Text->text = StringUtil::Goods(purse.old_amount_);
  purse.StopRoutines();
  purse.StartRoutine(purse.ShowBriefly());
  return &purse;
}

int RewardPurse::CurrentAmount() const { return type_ == UserItemType::Gold ? User().m_iGold : User().TotalJewel(); }

void RewardPurse::SlideTo(float y) {
  if (slide_) slide_->Kill();
  slide_ = &Motion::Y(object(), y, SlideTime);
}

Routine RewardPurse::ShowBriefly() {
  constexpr float ShownTime = 4;  // seconds; enough for the reward to fly to the purse, and for CountUp to finish
  SlideTo(visible_y_);
  co_await Seconds{ShownTime};
  SlideTo(visible_y_ + HiddenOffset);
  co_await Seconds{SlideTime};
  object().Destroy();
}

void RewardPurse::CountUp() {
  constexpr float Duration = 1;  // seconds
  Motion::Run(this, Duration,
      [this](float progress) { Text->text = StringUtil::Goods(engine::Mix(old_amount_, CurrentAmount(), progress)); });
}
