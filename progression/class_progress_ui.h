#pragma once
#include "ui/page_ui.h"

class ClassProgressPage;

// The ladder of all classes, with a mark at the player's trophies. Pages are created as they come near the view.
class ClassProgressUI : public PageUI {
 public:
  Ref<ScrollView> scrollrect;
  List<Ref<SceneObject>> ObjList;         // the pages' parents, in the order of the classes
  List<Ref<ClassProgressPage>> PageList;  // in the same order; empty where not created yet
  Ref<SceneObject> btn;                   // the mark at the player's trophies
  Ref<Button> UpBtn, DownBtn;             // scroll back to the mark; shown while it is out of view
  Ref<Label> UserTrophy;
  float BtnValue = 0;               // scroll position of the mark, 0 to 1
  int PrevIndex = -1;               // of the class in view when pages were last created
  bool onLoad = false;              // false: scrolling does not create pages yet
  Ref<SceneObject> firstTransform;  // the progress bar that carries the mark

  void InitializeUI();
  void UpdateTrophies();  // shows the account's trophies on the open page
  void FirstPage();       // measures the position of the mark, then lets scrolling create pages
  void Refresh();
  Vector3 GetRewardEffectPos(int selectPosIndex) const;  // of a reward, by its row in TROPHYCOLLECTREWARD

  void DragPage();
  void OnClickBtn();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void OnCreated() override;
  void OnShown() override;

 private:
  Ref<ClassProgressPage> LoadClassPage(int player_class);
  void ShowPlayerProgress();
  void PlaceMark(const ClassProgressPage& page);
  void ScrollToMark(float seconds);
  Routine FindMark();
};
