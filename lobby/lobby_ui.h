#pragma once
#include "ui/page_ui.h"

class PanelHolder;

// The lobby as the lowest page of the stack. It handles the Escape key when nothing else does.
class LobbyUI : public PageUI {
 public:
  Ref<PanelHolder> LobbyUIPanelHolder;

  void OnClickClose(Action<> CallBack = nullptr) override;
};
