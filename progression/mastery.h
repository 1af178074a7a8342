#pragma once
#include "ui/page_ui.h"

class Mastery : public PageUI {
 public:
  void Refresh() {}
};
