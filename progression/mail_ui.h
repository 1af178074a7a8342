#pragma once
#include "ui/ui_popup_base.h"

class MailUI : public UIPopupBase {
 public:
  static Ref<MailUI> ShowMailUI();
};
