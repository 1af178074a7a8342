#pragma once
#include "engine/motion.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

class ItemIcon;
class SubMissionSlot;

namespace TBL {
struct MISSIONDATA;
}

// The guide's path: a page for each mission of the chapter, whose steps are a ladder that is climbed from below.
class GuideMissionUI : public PageUI {
 public:
  Ref<Rectangle> left, mid, right;     // a finger that goes from one side into the middle turns the page
  List<int> MissionPageList;           // MISSIONDATA, in the order of the pages
  List<Ref<SubMissionSlot>> slotList;  // the first step's first
  Ref<SceneObject> content;
  Ref<ScrollView> scrollRect;
  Ref<Picture> characterImage, Gauge;
  Ref<Label> CharacterLine, Title, Sub, MissionTitle, GaugeText;
  Ref<Button> LeftBtn, RightBtn;
  Ref<ItemIcon> RewardItem;
  Ref<SceneObject> RewardReciveOn, ReceiveComplete;      // the mission's reward can be taken, and was taken
  int CurMissionPageIndex = -1, ActiveMissionPage = -1;  // what is shown, and where the player has arrived
  Color startColor, endColor;
  Curve ActionCurve;
  Ref<Motion> EffectAction;  // lights up the newest step
  bool isChange = false;     // the finger has come far enough
  Ref<Rectangle> startDragRect;

  void GuideMissionChapterUpdate();
  void GuideMissionUpdate(int missionID, bool DragUpdate);  // 0: the current one
  void SetMissionPage(const TBL::MISSIONDATA& missionData, bool DragUpdate);
  void SetSelectUI(const SceneObject& obj);  // into the middle of what is seen
  void OnProgress(bool same_mission);
  void Celebrate() { celebrates_ = true; }  // the next mission comes into sight when that is over
  Vector3 PlaceOf(int subMissionID) const;  // of its reward

  void LeftMove() { Turn(LeftBtn, -1); }
  void RightMove() { Turn(RightBtn, 1); }
  void OnClickMissionReward();
  void OnClickClose(Action<> CallBack = nullptr) override;
  void OnClickLobby() { OnClickClose(); }

  void OnShown() override;
  void OnFrame() override;

 private:
  int PageOf(int mission) const;
  bool IsPassed() const { return CurMissionPageIndex < ActiveMissionPage; }  // the page that is shown
  bool IsAhead() const { return CurMissionPageIndex > ActiveMissionPage; }
  void ShowMission(const TBL::MISSIONDATA& mission);
  void ShowSteps(const List<int>& steps);
  void ShowProgress(int steps);
  void Turn(const Ref<Button>& button, int by);
  Routine Settle(bool DragUpdate);
  void LightUp(const SubMissionSlot& slot);

  bool celebrates_ = false;
};
