#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

class ItemIcon;
enum class E_SHORTCUT;
struct SubMissionInfo;

// A step of a mission, as a rung of the guide's ladder.
class SubMissionSlot : public Component {
 public:
  Ref<SceneObject> RewardReciveOn, ReceiveComplete;  // the reward can be taken, and was taken
  Ref<SceneObject> Active, Clear, Close;  // how it looks while it goes on, when it is done, and before it begins
  Ref<SceneObject> infoUI;                // what there is to know of it once it has begun
  Ref<SceneObject> UpArrow;               // to the next step
  Ref<SceneObject> BonusType, NormalType, BounusMark;
  Ref<Picture> ActiveEffect, Gauge;
  Ref<SceneObject> GaugeObj;
  Ref<Button> DirectBtn, tipBtn;
  Ref<Label> GaugeText, Title, Dec;
  Ref<ItemIcon> itemIcon;
  int subMissionID = 0;  // SUBMISSIONDATA
  E_SHORTCUT shortCut{};

  void SetSlot(int SubMissionID, Shared<SubMissionInfo> info, bool isLast);  // no info: it has not begun
  void SetAllClearSlot(int SubMissionID, bool isLast) { Show(SubMissionID, State::Rewarded, 0, isLast); }
  void SetPrevSlot(int SubMissionID, bool isLast) { Show(SubMissionID, State::Locked, 0, isLast); }

  void OnClickReward();
  void OnClickTip();
  void ShortCut();

 private:
  enum class State { Locked, Active, Complete, Rewarded };
  void Show(int id, State state, int count, bool last);
};
