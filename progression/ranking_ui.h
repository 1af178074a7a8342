#pragma once
#include "ui/page_ui.h"

class RankingUI : public PageUI {
 public:
  void SetRankingUI(bool) {}
};
