#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// The lobby as a page of PageUI::pageStack. It handles the Escape key while no other page and no window is open.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  void OnClickClose(Action<> CallBack = nullptr) override;
};
