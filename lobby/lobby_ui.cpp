#include "lobby/lobby_ui.h"

#include "engine/device.h"
#include "lobby/panel_holder.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"

COMPONENT(LobbyUI, PageUI) { FIELDS(LobbyUIPanelHolder) }

// The lobby is never closed: from here there is only the way out of the game.
void LobbyUI::OnClickClose(Action<>) {
  if (const Ref<SceneObject> modes = LobbyUIPanelHolder->ModeUI; modes->active()) {
    modes->Get<UIPopupBase>()->OnClick_Close();
    return;
  }
  CommonPopup::ShowCommonPopup(
      TBL::Text("Popup_Quit_Text", "종료"), TBL::Text("Popup_Quit_Info", "게임을 종료합니다."),
      TBL::Text("Button_Ok", "예"), TBL::Text("Button_Back", "아니오"), [] { engine::Device::Quit(); }, nullptr);
}
