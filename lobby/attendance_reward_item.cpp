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
    int Index, Shared<const TBL::ATTENDANCEREWARDDATA> RewardDataTB, bool IsRecv) {
  const auto item = RewardDataTB ? TBL::ITEMDATA_TABLE::FindById(RewardDataTB->ItemID) : nullptr;
  if (!item) return false;
  RewardItemID = RewardDataTB->ItemID;
  RewardItemType = item->ItemType;
  RewardItemCount = RewardDataTB->ItemAmount;
  DailyText->text = engine::Format(TBL::Text("Popup_Atten_Day", "{0} 일"), Index + 1);
  ItemIcon->sprite = RewardDataTB->ItemImage;
  const Vector2 picture_size = ItemIcon->SpriteSize();
  ItemIcon->object().rectangle()->SetSize(picture_size.x > picture_size.y ? Vector2{150, 125} : Vector2{120, 120});
  CountText->text = engine::Format("x {0}", RewardItemCount);
  SetRecvCompleteState(IsRecv);
  return true;
}

void AttendanceRewardItem::SetRecvCompleteState(bool Complete) {
  RecvComplete = Complete;
  RecvMaskImage->SetObjectActive(Complete);
  RecvCompleteImage->SetObjectActive(Complete);
}

void AttendanceRewardItem::MarkToday(bool today) {
  if (TodayMark) TodayMark->SetActive(today);
}

void AttendanceRewardItem::PlayRecvProcess(Action<> FinishCallback) {
  if (RecvComplete || !RecvCompleteImage) return;
  Sounds().PlaySound(StampSound);
  SceneObject& stamp = RecvCompleteImage->object();
  stamp.SetActive(true);
  stamp.scale = Vector3{StampStartScale, StampStartScale, StampStartScale};
  Motion::To(stamp, &SceneObject::scale, {1, 1, 1}, StampTime).OnComplete = {this, [this, FinishCallback] {
    SetRecvCompleteState(true);
    FinishCallback();
  }};
}
