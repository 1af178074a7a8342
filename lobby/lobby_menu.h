#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"

// The lobby's menu, and the button that opens it.
class LobbyMenu : public Component {
 public:
  Ref<Button> MenuBtn;
  Ref<SceneObject> MenuPopup;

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
  void Close() { SetOpen(false); }  // also called when the player touches anything but the menu's buttons

  void OnStart() override { Close(); }

 private:
  void SetOpen(bool is_open);
};
