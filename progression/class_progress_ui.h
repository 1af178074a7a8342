#pragma once
#include "ui/page_ui.h"

class ClassProgressPage;

// Shows all classes from the bottom up, with a mark at the player's number of trophies. The page of a class is created
// when it is scrolled close to the visible area.
class ClassProgressUI : public PageUI {
 public:
  Ref<ScrollView> scrollrect;
  List<Ref<SceneObject>> ObjList;         // parent objects of the pages, one for each class
  List<Ref<ClassProgressPage>> PageList;  // one for each class; empty if the page was not created yet
  Ref<SceneObject> btn;                   // the mark
  Ref<Button> UpBtn, DownBtn;             // scroll back to the mark; shown after the player has scrolled away from it
  Ref<Label> UserTrophy;
  float BtnValue = 0;               // scroll position that centres the mark, 0 to 1
  int PrevIndex = -1;               // index of the visible page when DragPage was last called
  bool onLoad = false;              // false while the page opens: DragPage does nothing yet
  Ref<SceneObject> firstTransform;  // the progress bar at which the mark is

  void InitializeUI();
  void UpdateTrophies();
  void FirstPage();  // updates BtnValue, and sets onLoad after half a second
  void Refresh();
  Vector3 GetRewardEffectPos(int reward_id) const;  // world position of the card with this TROPHYCOLLECTREWARD id

  void DragPage();
  void OnClickBtn();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void OnCreated() override;
  void OnShown() override;

 private:
  void LoadClassPage(int player_class);
  void LoadPagesAround(int player_class);
  void ShowPlayerProgress();
  void PlaceMark(const ClassProgressPage& page);
  void ScrollToMark(float seconds);
  Routine ScrollToMarkAfterDelay();
};
