#pragma once
#include "engine/motion.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

class ItemIcon;
class SubMissionSlot;

namespace TBL {
struct MISSIONDATA;
}

// Shows the guide missions, which lead new players through the game's features. Each mission of the current chapter has
// a page, which lists the mission's steps (sub missions) from the bottom up.
class GuideMissionUI : public PageUI {
 public:
  Ref<Rectangle> left, mid, right;     // a swipe that begins in `left` or `right` and reaches `mid` turns the page
  List<int> MissionPageList;           // MISSIONDATA ids, in the order of the pages
  List<Ref<SubMissionSlot>> slotList;  // in the order of the steps
  Ref<SceneObject> content;
  Ref<ScrollView> scrollRect;
  Ref<Picture> characterImage, Gauge;
  Ref<Label> CharacterLine, Title, Sub, MissionTitle, GaugeText;
  Ref<Button> LeftBtn, RightBtn;
  Ref<ItemIcon> RewardItem;
  Ref<SceneObject> RewardReciveOn;   // shown while the mission's reward can be taken
  Ref<SceneObject> ReceiveComplete;  // shown after the mission's reward was taken
  int CurMissionPageIndex = -1;      // index of the visible page
  int ActiveMissionPage = -1;        // index of the page with the player's current mission
  Color startColor, endColor;
  Curve ActionCurve;
  Ref<Motion> EffectAction;      // changes the highlight of a new step from startColor to endColor
  bool isChange = false;         // whether the page will turn when the current swipe ends
  Ref<Rectangle> startDragRect;  // `left` or `right` during a swipe that began there, otherwise empty

  void GuideMissionChapterUpdate();
  void GuideMissionUpdate(int mission_id, bool scroll);  // for `mission_id` 0, shows the player's current mission
  void SetMissionPage(const TBL::MISSIONDATA& mission_data, bool scroll);
  void SetSelectUI(const SceneObject& obj);  // scrolls until obj is in the middle of the visible area
  // Called after the server has sent new progress. `is_same_mission` is false if a new mission has begun.
  void OnMissionUpdate(bool is_same_mission);
  // Keeps the completed mission on the screen. The next mission appears when MissionClearPopup has closed.
  void DelayNextMission() { delays_next_mission_ = true; }
  Vector3 RewardPosition(int sub_mission_id) const;  // world position of the icon for this step's reward

  void LeftMove() { TurnPage(LeftBtn, -1); }
  void RightMove() { TurnPage(RightBtn, 1); }
  void OnClickMissionReward();
  void OnClickClose(Action<> callback = nullptr) override;
  void OnClickLobby() { OnClickClose(); }

  void OnShown() override;
  void OnFrame() override;

 private:
  int PageOf(int mission) const;
  bool ShowsPassedMission() const { return CurMissionPageIndex < ActiveMissionPage; }
  bool ShowsFutureMission() const { return CurMissionPageIndex > ActiveMissionPage; }
  void ShowMission(const TBL::MISSIONDATA& mission);
  void ShowSteps(const List<int>& steps);
  void ShowProgress(int step_count);
  void TurnPage(const Ref<Button>& button, int direction);  // does nothing while the button is hidden
  Routine ShowCurrentStep(bool scroll);
  void HighlightStep(const SubMissionSlot& slot);
  void BeginSwipe();
  void ContinueSwipe();
  void EndSwipe();

  bool delays_next_mission_ = false;
};
