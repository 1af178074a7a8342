#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// Makes the lobby a page, so that the Escape key works there.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  // Called by the Escape key. Closes what is open in the lobby, such as the menu, or asks whether to quit the game.
  void OnClickClose(Action<> CallBack = nullptr) override;
};
