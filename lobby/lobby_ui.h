#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// The Escape key calls OnClickClose of the current PageUI. PanelHolder, which shows the lobby, is not a PageUI, so this
// class receives the call.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  // Closes what is open in the lobby, such as the menu, or asks whether to quit the game.
  void OnClickClose(Action<> callback = nullptr) override;
};
