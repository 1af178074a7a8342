#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The lobby's menu, and the button that opens it.
class LobbyMenu : public Component {
 public:
  Ref<Button> MenuBtn;
  Ref<SceneObject> MenuPopup;
  List<Ref<Button>> MenuBtnList;  // the buttons in MenuPopup

  void OnClickMenu() { SetOpen(true); }
  void OnClickMailBox();
  void OnClickSetting();
  void OnClickBattleRecord();
  void OnClickRanking();
  void OnClickGameNews();
  void OnClickAttendanceCheck();
  void OnClickNaverLounge();
  void OnClickInviteFriend();

  static void ShowNews();  // shows the first news item with a picture, or the list of news if no item has a picture

  bool IsOpen() const { return MenuPopup->active(); }
  void Close() { SetOpen(false); }

  void OnStart() override { Close(); }
  void OnFrame() override;

 private:
  void SetOpen(bool is_open);

  // Number of the frame in which MenuPopup was last opened or closed. The touch that opens the menu must not close it
  // again in the same frame.
  int change_frame_ = 0;
};
