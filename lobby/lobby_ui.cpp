#include "lobby/lobby_ui.h"

#include "lobby/attendance_check_ui.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyUI, PageUI) { FIELDS(LobbyUIPanelHolder) }

// The lobby is never closed: from here there is only the way out of the game.
void LobbyUI::OnClickClose(Action<>) {
  // The boards of attendance lie over the lobby, and are no page of their own to this key: it goes on like a touch.
  if (UI().IsCurrentShowAttendanceCheckUI()) return UI().AttendanceUI->OnClickScreen();
  if (LobbyUIPanelHolder->menu->IsOpen()) return LobbyUIPanelHolder->menu->Close();
  for (const Ref<SceneObject>& modes : {LobbyUIPanelHolder->ModeUI, LobbyUIPanelHolder->RandomDeckModeUI})
    if (modes->active()) return modes->Get<UIPopupBase>()->OnClick_Close();
  CommonPopup::AskToQuit();
}
