#pragma once
#include "ui/ui_popup_base.h"

struct ProfileDataInfo;

class ProfilePopup : public UIPopupBase {
 public:
  static Ref<ProfilePopup> ShowProfilePopup(Shared<ProfileDataInfo>);
};
