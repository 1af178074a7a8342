#include "lobby/attendance_reward_item.h"

#include "core/sound_manager.h"
#include "engine/format.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"

COMPONENT(AttendanceRewardItem, Component) {
  FIELDS(DailyText, ItemIcon, CountText, RecvMaskImage, RecvCompleteImage)
  OPTIONAL(TodayMark)
}

static constexpr int StampSound = 100061;
static constexpr float StampTime = 0.5f, StampStartScale = 3;  // the stamp shrinks to scale 1 within StampTime seconds

bool AttendanceRewardItem::SetRewardItemInfo(
    int day_index, Shared<const TBL::ATTENDANCEREWARDDATA> reward, bool is_received) {
  const auto item = reward ? TBL::ITEMDATA_TABLE::FindById(reward->ItemID) : nullptr;
  if (!item) return false;
  RewardItemID = reward->ItemID;
  RewardItemType = item->ItemType;
  RewardItemCount = reward->ItemAmount;
  DailyText->text = engine::Format(TBL::Text("Popup_Atten_Day"), day_index + 1);
  ItemIcon->sprite = reward->ItemImage;
  const Vector2 picture_size = ItemIcon->SpriteSize();
  ItemIcon->object().rectangle()->SetSize(picture_size.x > picture_size.y ? Vector2{150, 125} : Vector2{120, 120});
  CountText->text = engine::Format("x {0}", RewardItemCount);
  SetRecvCompleteState(is_received);
  return true;
}

void AttendanceRewardItem::SetRecvCompleteState(bool is_received) {
  RecvComplete = is_received;
  RecvMaskImage->SetObjectActive(is_received);
  RecvCompleteImage->SetObjectActive(is_received);
}

void AttendanceRewardItem::MarkToday(bool is_today) {
  if (TodayMark) TodayMark->SetActive(is_today);
}

void AttendanceRewardItem::PlayRecvProcess(Action<> on_stamped) {
  if (RecvComplete || !RecvCompleteImage) return;
  Sounds().PlaySound(StampSound);
  SceneObject& stamp = RecvCompleteImage->object();
  stamp.SetActive(true);
  stamp.scale = Vector3{StampStartScale, StampStartScale, StampStartScale};
  Motion::To(stamp, &SceneObject::scale, {1, 1, 1}, StampTime).OnComplete = {this, [this, on_stamped] {
    SetRecvCompleteState(true);
    on_stamped();
  }};
}
