#pragma once
#include "ui/page_ui.h"

class ClassProgressUI : public PageUI {
 public:
  void InitializeUI() {}
};
