#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The lobby's menu button, and the list that it opens.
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

  static void ShowNews();  // the poster, if there is one, otherwise the list

  bool IsOpen() const { return MenuPopup->active(); }
  void Close() { Show(false); }

  void OnStart() override { Close(); }
  void OnFrame() override;

 private:
  void Show(bool open);

  int changed_ = 0;  // frame in which the list was last opened or closed
};
