#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// The lobby as a page of PageUI::pageStack.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  // Called by the Escape key. Closes what is open in the lobby, such as the menu, or asks whether to quit the game.
  void OnClickClose(Action<> CallBack = nullptr) override;
};
