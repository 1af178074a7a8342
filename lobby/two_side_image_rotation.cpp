#include "lobby/two_side_image_rotation.h"

#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "engine/format.h"

COMPONENT(TwoSideImageRotation, Component) {
  FIELDS(RotationStartTime, RotationDurationTime, RotationDirType, RotationEase, RotationSoundID)
  OPTIONAL(OriginImageObject, SideBackImage, CardCountOverRewardObject, CardCountOverRewardText, EventRewardImage)
}

bool TwoSideImageRotation::IsValid() const {
  return OriginImageObject && SideBackImage && RotationDurationTime > 0 && RotationDirType != RotationDir::None;
}

void TwoSideImageRotation::OnShown() {
  if (!IsValid()) return;
  SideBackImage->SetObjectActive(true);
  if (RotationStartTime <= 0) {
    PlayRotation();
    return;
  }
  CoroutineEx::StartWaitThenCallback(*this, RotationStartTime, {this, [this] { PlayRotation(); }});
}

void TwoSideImageRotation::PlayRotation() {
  const float edge_angle = RotationDirType == RotationDir::Right ? 90 : -90;
  if (RotationSoundID > 0) Sounds().PlaySound(RotationSoundID);
  SceneObject &back = SideBackImage->object(), &front = *OriginImageObject;
  back.SetActive(true);
  back.rotation = Vector3();
  front.rotation = Vector3{0, edge_angle, 0};
  front.SetActive(false);
  Motion& first_half = Motion::To(back, &SceneObject::rotation, Vector3{0, -edge_angle, 0}, RotationDurationTime);
  first_half.Eased(RotationEase).OnComplete = {this, [this] {
    SideBackImage->SetObjectActive(false);
    OriginImageObject->SetActive(true);
    Motion::To(*OriginImageObject, &SceneObject::rotation, Vector3(), RotationDurationTime).Eased(RotationEase);
    ShowSurplusRewardAndEventMark();
  }};
}

void TwoSideImageRotation::ShowSurplusRewardAndEventMark() {
  if (CardCountOverRewardObject) CardCountOverRewardObject->SetActive(CardCountOverRewardValue > 0);
  if (CardCountOverRewardText) CardCountOverRewardText->text = engine::Format("+ {0}", CardCountOverRewardValue);
  if (EventRewardImage && IsEventReward) EventRewardImage->SetObjectActive(true);
}
