#pragma once
#include "ui/ui_popup_base.h"

class ClassLevelUpPopup : public UIPopupBase {
 public:
  static Ref<ClassLevelUpPopup> ShowClassLevelUpPopup(int Class);
};
