#pragma once
#include "ui/ui_popup_base.h"

// Offers the season pass, and shows its contents and remaining time.
class SeasonPassBuyPopup : public UIPopupBase {
 public:
  Ref<Label> Time;
  Ref<SceneObject> Running;  // shown until the season ends
  Ref<SceneObject> Ended;    // shown after the season has ended

  static Ref<SeasonPassBuyPopup> ShowSeasonPassBuyPopup();
  void SetPopup();
  void OnClickClose() { OnClick_Close(); }
  void OnClickBuy();
};
