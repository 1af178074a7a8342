#include "progression/season_pass_unlock_popups.h"

#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "progression/season_packets.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "ui/window_opener.h"

COMPONENT(SeasonPassUnLockPopup, UIPopupBase) {
  FIELDS(NeedCost)
  CALLS(OnClickBuy, OnClickClose)
}
COMPONENT(SeasonPassLockedOpen, UIPopupBase) { CALLS(Close) }
COMPONENT(SeasonPassUnLockCompletePopup, UIPopupBase) {}
COMPONENT(SeasonPassUnLockFailPopup, UIPopupBase) { CALLS(OnClickMoveShop, OnClickClose) }

void SeasonPassUnLockPopup::ShowSeasonPassUnLockPopup(int need_cost) {
  if (const auto popup = ShowWindow<SeasonPassUnLockPopup>("SeasonPassUnLockPopup")) popup->SetPopup(need_cost);
}

Ref<SeasonPassUnLockPopup> SeasonPassUnLockPopup::GetPopup() {
  return GetWindow<SeasonPassUnLockPopup>("SeasonPassUnLockPopup");
}

void SeasonPassUnLockPopup::SetPopup(int need_cost) {
  cost = need_cost;
  NeedCost->text = StringUtil::Goods(cost);
}

void SeasonPassUnLockPopup::OnClickBuy() {
  if (IsClosing()) return;
  OnClickClose();
  if (User().NeedCostItemCount(UserItemType::Cash, cost))
    NetworkVeltrane::SendSeasonPassUnlock();
  else
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::Cash, /*mentions_shortage=*/false, nullptr);
}

void SeasonPassLockedOpen::SeasonPassLockedOpenPopup() {
  ShowWindow<SeasonPassLockedOpen>("SeasonPassLockedOpen");
  Sounds().PlayFanfare();
}

void SeasonPassUnLockCompletePopup::ShowSeasonPassUnLockCompletePopup() {
  ShowWindow<SeasonPassUnLockCompletePopup>("SeasonPassUnLockCompletePopup");
  Sounds().PlayFanfare();
}

void SeasonPassUnLockFailPopup::ShowSeasonPassUnLockFailPopup() {
  ShowWindow<SeasonPassUnLockFailPopup>("SeasonPassUnLockFailPopup");
}

void SeasonPassUnLockFailPopup::OnClickMoveShop() {
  GoToShop(UserItemType::Cash, {this, [this] { OnClickClose(); }});
}
