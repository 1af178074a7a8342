#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;
enum class E_SHORTCUT;
struct SubMissionInfo;

// A step of a mission in the guide's list.
class SubMissionSlot : public Component {
 public:
  Ref<SceneObject> RewardReciveOn, ReceiveComplete;  // the reward is ready; it was taken
  Ref<SceneObject> Active, Clear, Close;             // one is shown: in progress, done, not begun
  Ref<SceneObject> infoUI;                           // details, once the step has begun
  Ref<SceneObject> UpArrow;                          // points to the next step
  Ref<SceneObject> BonusType, NormalType, BounusMark;
  Ref<Picture> ActiveEffect, Gauge;
  Ref<SceneObject> GaugeObj;
  Ref<Button> DirectBtn, tipBtn;
  Ref<Label> GaugeText, Title, Dec;
  Ref<ItemIcon> itemIcon;
  int subMissionID = 0;  // row of SUBMISSIONDATA
  E_SHORTCUT shortCut{};

  void SetSlot(int SubMissionID, Shared<SubMissionInfo> info, bool isLast);  // info is null before the step begins
  void SetAllClearSlot(int SubMissionID, bool isLast) { Show(SubMissionID, State::Rewarded, 0, isLast); }
  void SetPrevSlot(int SubMissionID, bool isLast) { Show(SubMissionID, State::Locked, 0, isLast); }

  void OnClickReward();
  void OnClickTip();
  void ShortCut();

 private:
  enum class State { Locked, Active, Complete, Rewarded };
  void Show(int id, State state, int count, bool last);
};
