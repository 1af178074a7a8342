#include "progression/season_pass_buy_popup.h"

#include "engine/format.h"
#include "shop/shop_manager.h"
#include "ui/countdown.h"
#include "ui/window_opener.h"

COMPONENT(SeasonPassBuyPopup, UIPopupBase) {
  FIELDS(Time, Running, Ended)
  CALLS(OnClickClose, OnClickBuy)
}

Ref<SeasonPassBuyPopup> SeasonPassBuyPopup::ShowSeasonPassBuyPopup() {
  return OpenWindow<SeasonPassBuyPopup>("SeasonPassBuyPopup");
}

void SeasonPassBuyPopup::SetPopup() {
  Running->SetActive(true);
  Ended->SetActive(false);
  const auto pass = ShopManager::Instance().seasonPassData;
  const Action<TimeSpan> show_time_left{this, [this](TimeSpan left) {
    Time->text = engine::Format(TBL::Text("Popup_SeasonPass_RemainTime"), Countdown::Text(left));
  }};
  Countdown::Start(Time->object(), pass ? pass->SeasonEndTime : DateTime(), show_time_left, {this, [this] {
    Time->text = TBL::Text("Popup_SeasonPass_Expired");
    Running->SetActive(false);
    Ended->SetActive(true);
  }});
}

void SeasonPassBuyPopup::OnClickBuy() {
  OnClickClose();
  // The season pass costs real money, which the game does not accept.
  ShopManager::RefuseMoneyPurchase();
}
