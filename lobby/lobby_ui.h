#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// Makes the lobby a PageUI, because the Escape key calls OnClickClose of the current PageUI.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  // Called by the Escape key. Closes what is open in the lobby, such as the menu, or asks whether to quit the game.
  void OnClickClose(Action<> CallBack = nullptr) override;
};
