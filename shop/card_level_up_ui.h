#pragma once
#include "ui/page_ui.h"

class CardLevelUpUI : public PageUI {
 public:
  void SetCard(int, int, int, int) {}
};
