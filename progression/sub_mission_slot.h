#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;
enum class E_SHORTCUT;
struct SubMissionInfo;

// Shows a step of a guide mission.
class SubMissionSlot : public Component {
 public:
  Ref<SceneObject> RewardReciveOn;   // shown while the reward can be taken
  Ref<SceneObject> ReceiveComplete;  // shown after the reward was taken
  Ref<SceneObject> Active;           // shown while the step is in progress
  Ref<SceneObject> Clear;            // shown once the step is done, also after the reward was taken
  Ref<SceneObject> Close;            // shown until the step begins
  Ref<SceneObject> infoUI;           // details, which are hidden until the step begins
  Ref<SceneObject> UpArrow;          // points to the next step, which is above this one
  Ref<SceneObject> BonusType, NormalType, BounusMark;
  Ref<Picture> ActiveEffect, Gauge;
  Ref<SceneObject> GaugeObj;
  Ref<Button> DirectBtn, tipBtn;
  Ref<Label> GaugeText, Title, Dec;
  Ref<ItemIcon> itemIcon;
  int subMissionID = 0;  // SUBMISSIONDATA id
  E_SHORTCUT shortCut{};

  void SetSlot(int sub_mission_id, Shared<SubMissionInfo> info, bool is_last);  // `info` is null until the step begins
  // Shows a step of an earlier mission as done, with its reward taken.
  void SetAllClearSlot(int sub_mission_id, bool is_last) { ShowStep(sub_mission_id, State::Rewarded, 0, is_last); }
  // Despite its name, shows a step of a later mission, which is still locked.
  void SetPrevSlot(int sub_mission_id, bool is_last) { ShowStep(sub_mission_id, State::Locked, 0, is_last); }

  void OnClickReward();
  void OnClickTip();
  void ShortCut();

 private:
  enum class State { Locked, Active, Complete, Rewarded };
  void ShowStep(int id, State state, int count, bool is_last);
};
