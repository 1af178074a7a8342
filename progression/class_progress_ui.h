#pragma once
#include "ui/page_ui.h"

class ClassProgressPage;

// The ladder of the classes, with the player's place on it. Only those near the view are made.
class ClassProgressUI : public PageUI {
 public:
  Ref<ScrollView> scrollrect;
  List<Ref<SceneObject>> ObjList;         // where each class stands, from the first one up
  List<Ref<ClassProgressPage>> PageList;  // those that were made
  Ref<SceneObject> btn;                   // the player's mark
  Ref<Button> UpBtn, DownBtn;             // lead back to it
  Ref<Label> UserTrophy;
  float BtnValue = 0;  // the scroll position at the mark
  int PrevIndex = -1;
  bool onLoad = false;              // classes are made as they come into view
  Ref<SceneObject> firstTransform;  // the stretch on which the player is

  void InitializeUI();
  void FollowTrophies();  // which may have changed while the player looks
  void FirstPage();
  void Refresh();
  Vector3 GetRewardEffectPos(int selectPosIndex) const;

  void DragPage();
  void OnClickBtn();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void OnCreated() override;
  void OnShown() override;

 private:
  Ref<ClassProgressPage> BringIn(int player_class);
  void ShowPlayer();
  void PlaceMark();
  void Glide(float seconds);
  Routine FindPlayer();
};
