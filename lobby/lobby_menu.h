#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The lobby's button for all further places, and the list that it opens.
class LobbyMenu : public Component {
 public:
  Ref<Button> MenuBtn;
  Ref<SceneObject> MenuPopup;
  List<Ref<Button>> MenuBtnList;

  void OnClickMenu() { Show(true); }
  void OnClickMailBox();
  void OnClickSetting();
  void OnClickBattleRecord();
  void OnClickRanking();
  void OnClickGameNews();
  void OnClickAttendanceCheck();
  void OnClickNaverLounge();
  void OnClickInviteFriend();

  static void ShowNews();  // the pictures first

  bool IsOpen() const { return MenuPopup->active(); }
  void Close() { Show(false); }

  void OnStart() override { Close(); }
  void OnFrame() override;

 private:
  void Show(bool open);

  int changed_ = 0;  // the frame
};
