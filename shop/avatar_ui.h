#pragma once
#include "ui/page_ui.h"

struct AvatarDataInfo;

class AvatarUI : public PageUI {
 public:
  void SetAvatarUI(Shared<AvatarDataInfo>) {}
};
