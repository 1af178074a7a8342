#include "lobby/lobby_ui.h"

#include "lobby/attendance_check_ui.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyUI, PageUI) { FIELDS(LobbyUIPanelHolder) }

// The lobby is never closed. If nothing is open in it, this asks whether to quit the game.
void LobbyUI::OnClickClose(Action<>) {
  // The attendance boards are not on the page stack, so the Escape key ends up here. It acts like a touch on them.
  if (UI().IsCurrentShowAttendanceCheckUI()) return UI().AttendanceUI->OnClickScreen();
  if (LobbyUIPanelHolder->menu->IsOpen()) return LobbyUIPanelHolder->menu->Close();
  for (const Ref<SceneObject>& modes : {LobbyUIPanelHolder->ModeUI, LobbyUIPanelHolder->RandomDeckModeUI})
    if (modes->active()) return modes->Get<UIPopupBase>()->OnClick_Close();
  CommonPopup::AskToQuit();
}
