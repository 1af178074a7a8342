#include "progression/season_pass_buy_popup.h"

#include "ui/window_opener.h"

COMPONENT(SeasonPassBuyPopup, UIPopupBase) {}

Ref<SeasonPassBuyPopup> SeasonPassBuyPopup::ShowSeasonPassBuyPopup() {
  return ShowWindow<SeasonPassBuyPopup>("SeasonPassBuyPopup");
}
