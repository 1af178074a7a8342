#pragma once
#include "engine/motion.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

class ItemIcon;
class SubMissionSlot;

namespace TBL {
struct MISSIONDATA;
}

// The guide: a page for each mission of the chapter, with the mission's steps as a list that starts at the bottom.
class GuideMissionUI : public PageUI {
 public:
  Ref<Rectangle> left, mid, right;     // a swipe from left or right into mid turns the page
  List<int> MissionPageList;           // rows of MISSIONDATA, in the order of the pages
  List<Ref<SubMissionSlot>> slotList;  // in the order of the steps
  Ref<SceneObject> content;
  Ref<ScrollView> scrollRect;
  Ref<Picture> characterImage, Gauge;
  Ref<Label> CharacterLine, Title, Sub, MissionTitle, GaugeText;
  Ref<Button> LeftBtn, RightBtn;
  Ref<ItemIcon> RewardItem;
  Ref<SceneObject> RewardReciveOn, ReceiveComplete;      // the mission's reward is ready; it was taken
  int CurMissionPageIndex = -1, ActiveMissionPage = -1;  // the shown page, and the current mission's
  Color startColor, endColor;
  Curve ActionCurve;
  Ref<Motion> EffectAction;      // highlights the newest step
  bool isChange = false;         // the swipe is long enough to turn the page
  Ref<Rectangle> startDragRect;  // left or right, where the swipe began; empty if there is none

  void GuideMissionChapterUpdate();
  void GuideMissionUpdate(int missionID, bool DragUpdate);  // missionID 0: the current mission
  void SetMissionPage(const TBL::MISSIONDATA& missionData, bool DragUpdate);
  void SetSelectUI(const SceneObject& obj);               // scrolls obj into the middle of the view
  void OnProgress(bool same_mission);                     // after an update from the server
  void HoldNextMission() { holds_next_mission_ = true; }  // delays the next mission until MissionClearPopup closes
  Vector3 RewardPosition(int subMissionID) const;         // world position of the step's reward

  void LeftMove() { TurnPage(LeftBtn, -1); }
  void RightMove() { TurnPage(RightBtn, 1); }
  void OnClickMissionReward();
  void OnClickClose(Action<> CallBack = nullptr) override;
  void OnClickLobby() { OnClickClose(); }

  void OnShown() override;
  void OnFrame() override;

 private:
  int PageOf(int mission) const;
  bool IsPassed() const { return CurMissionPageIndex < ActiveMissionPage; }  // the shown mission is done
  bool IsAhead() const { return CurMissionPageIndex > ActiveMissionPage; }
  void ShowMission(const TBL::MISSIONDATA& mission);
  void ShowSteps(const List<int>& steps);
  void ShowProgress(int steps);
  void TurnPage(const Ref<Button>& button, int by);  // does nothing while the button is hidden
  Routine ShowCurrentStep(bool DragUpdate);
  void HighlightStep(const SubMissionSlot& slot);

  bool holds_next_mission_ = false;
};
