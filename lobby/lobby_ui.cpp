#include "lobby/lobby_ui.h"

#include "lobby/attendance_check_ui.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyUI, PageUI) { FIELDS(LobbyUIPanelHolder) }

// The lobby is never closed. If nothing is open in it, this asks whether to quit the game.
void LobbyUI::OnClickClose(Action<>) {
  // The attendance page is not on the page stack, so the Escape key ends up here. It has the same effect as a touch.
  if (UI().IsCurrentShowAttendanceCheckUI()) {
    UI().AttendanceUI->OnClickScreen();
    return;
  }
  if (LobbyUIPanelHolder->menu->IsOpen()) {
    LobbyUIPanelHolder->menu->Close();
    return;
  }
  for (const Ref<SceneObject>& panel : {LobbyUIPanelHolder->ModeUI, LobbyUIPanelHolder->RandomDeckModeUI})
    if (panel->active()) {
      panel->Get<UIPopupBase>()->OnClick_Close();
      return;
    }
  CommonPopup::AskToQuit();
}
