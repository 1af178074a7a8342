#pragma once
#include "ui/ui_popup_base.h"

// What the season pass gives, and how long it lasts.
class SeasonPassBuyPopup : public UIPopupBase {
 public:
  Ref<Label> Time;
  Ref<SceneObject> Running, Ended;  // one of them is shown

  static Ref<SeasonPassBuyPopup> ShowSeasonPassBuyPopup();
  void SetPopup();
  void OnClickClose() { OnClick_Close(); }
  void OnClickBuy();
};
