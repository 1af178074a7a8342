#pragma once
#include "ui/page_ui.h"

struct SeasonPassRewardInfo;

class SeasonPassUI : public PageUI {
 public:
  void SetSesonPass(const List<Shared<SeasonPassRewardInfo>>&) {}
};
