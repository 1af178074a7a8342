#include "lobby/lobby_ui.h"

#include "lobby/attendance_check_ui.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyUI, PageUI) { FIELDS(LobbyUIPanelHolder) }

void LobbyUI::OnClickClose(Action<>) {
  // The Escape key also calls this function while the attendance page is open, and must act like a touch on that page.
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
  if (const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo; deck && deck->IsExchanging()) {
    deck->OnReleasePage();
    return;
  }
  CommonPopup::AskToQuit();
}
