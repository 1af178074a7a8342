#pragma once
#include "ui/ui_popup_base.h"

class CreateNicknamePopup : public UIPopupBase {
 public:
  static Ref<CreateNicknamePopup> ShowCreateNicknamePopup();
};
