#pragma once
#include "ui/page_ui.h"

class CardLevelUpUI : public PageUI {
 public:
  Ref<Button> CloseBtn;

  void SetCard(int, int, int, int) {}
};
