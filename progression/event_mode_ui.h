#pragma once
#include "ui/page_ui.h"

class EventModeUI : public PageUI {
 public:
  void SetEventModeInfo(int) {}
  void RefreshTicketInfo() {}
};
