#pragma once
#include "ui/ui_popup_base.h"

class NickNameChangePopup : public UIPopupBase {
 public:
  static Ref<NickNameChangePopup> ShowNickNameChangePopup();
};
