#pragma once
#include "ui/page_ui.h"

class ClassProgressPage;

// Lists the player classes, with the lowest at the bottom. Players reach a higher class by collecting trophies. A mark
// on the progress bars shows the player's trophies. The page of a class is created when the player scrolls near it.
class ClassProgressUI : public PageUI {
 public:
  Ref<ScrollView> scrollrect;
  List<Ref<SceneObject>> ObjList;         // parent objects of the pages, one for each class
  List<Ref<ClassProgressPage>> PageList;  // one for each class; null until the page is created
  Ref<SceneObject> btn;                   // the mark at the player's number of trophies
  // Both buttons scroll to the mark. UpBtn is shown while the mark is further up in the list than the visible part, and
  // DownBtn while the mark is further down.
  Ref<Button> UpBtn, DownBtn;
  Ref<Label> UserTrophy;
  float BtnValue = 0;               // scroll position that centres the mark, 0 to 1
  int PrevIndex = -1;               // index of the class that was visible when DragPage was last called
  bool onLoad = false;              // DragPage does nothing until this is true
  Ref<SceneObject> firstTransform;  // the progress bar on which the mark lies

  void InitializeUI();
  void UpdateTrophies();
  // Calculates BtnValue. When this screen opens, the list scrolls to the mark, and DragPage must ignore this movement.
  // So onLoad becomes true only half a second later.
  void FirstPage();
  void Refresh();
  // The world position of a reward, from which its items fly when the player takes the reward. `reward_id` is a
  // ClassProgressCard::ID.
  Vector3 GetRewardEffectPos(int reward_id) const;

  void DragPage();  // called when the list has scrolled
  void OnClickBtn();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;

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
