#pragma once
#include "ui/ui_popup_base.h"

class SeasonPassBuyPopup : public UIPopupBase {
 public:
  static Ref<SeasonPassBuyPopup> ShowSeasonPassBuyPopup();
};
