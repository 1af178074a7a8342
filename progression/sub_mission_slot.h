#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;
enum class E_SHORTCUT;
struct SubMissionInfo;

// Shows a step of a guide mission.
class SubMissionSlot : public Component {
 public:
  Ref<SceneObject> RewardReciveOn, ReceiveComplete;  // shown if the reward can be taken, or was taken
  Ref<SceneObject> Active, Clear, Close;             // one is shown: the step is in progress, done, not begun
  Ref<SceneObject> infoUI;                           // details, which are only shown after the step has begun
  Ref<SceneObject> UpArrow;                          // points to the next step, which is above this one
  Ref<SceneObject> BonusType, NormalType, BounusMark;
  Ref<Picture> ActiveEffect, Gauge;
  Ref<SceneObject> GaugeObj;
  Ref<Button> DirectBtn, tipBtn;
  Ref<Label> GaugeText, Title, Dec;
  Ref<ItemIcon> itemIcon;
  int subMissionID = 0;  // SUBMISSIONDATA id
  E_SHORTCUT shortCut{};

  void SetSlot(int SubMissionID, Shared<SubMissionInfo> info, bool isLast);  // info is null before the step begins
  void SetAllClearSlot(int SubMissionID, bool isLast) { ShowStep(SubMissionID, State::Rewarded, 0, isLast); }
  void SetPrevSlot(int SubMissionID, bool isLast) { ShowStep(SubMissionID, State::Locked, 0, isLast); }

  void OnClickReward();
  void OnClickTip();
  void ShortCut();

 private:
  enum class State { Locked, Active, Complete, Rewarded };
  void ShowStep(int id, State state, int count, bool is_last);
};
