#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/widgets.h"

enum class RotationDir { None, Right, Left };

// The picture of a reward, which turns from its back to its front each time it is shown.
class TwoSideImageRotation : public Component {
 public:
  Ref<SceneObject> OriginImageObject;  // the front
  Ref<Picture> SideBackImage;
  float RotationStartTime = 0;     // seconds before the rotation begins
  float RotationDurationTime = 0;  // seconds for each half of the rotation
  RotationDir RotationDirType{};
  Ease RotationEase = Ease::Linear;
  int RotationSoundID = 0;
  Ref<SceneObject> CardCountOverRewardObject;
  Ref<Label> CardCountOverRewardText;
  int CardCountOverRewardValue = 0;  // gold or jewels that the player gets for surplus copies of a card or avatar
  Ref<Picture> EventRewardImage;     // marks the reward of an event
  bool IsEventReward = false;

  void SetCardCountOverRewardInfo(int reward_value) { CardCountOverRewardValue = reward_value; }
  void SetEventRewardIcon(bool is_event_reward) { IsEventReward = is_event_reward; }
  bool IsValid() const;
  void PlayRotation();

  void OnShown() override;

 private:
  void ShowSurplusRewardAndEventMark();
};
