#pragma once
#include "ui/ui_popup_base.h"

class NewCardInfoPopup : public UIPopupBase {
 public:
  Ref<Button> LevelupOnBtn;
};
