#include "shop/shop_change_list_popup.h"

#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"
#include "net/network_manager.h"
#include "shop/mobile_ads_manager.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_packets.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/window_opener.h"

COMPONENT(ShopChangeListPopup, UIPopupBase) {
  FIELDS(Text, GoodsButton, GoodsIcon, GoodsPrice, AdsButton)
  CALLS(OnClickOK, OnClickClose)
}

void ShopChangeListPopup::ShowIfExchangesLeft(Exchange exchange, const std::string& constant_prefix) {
  if (!Network().CanBeginRequest<NetworkVeltrane::C2S_User_Shop_Rotate>()) return;  // the last request is unanswered
  if (exchange.count >= exchange.maxCount) {
    CommonPopup::ShowNotice(TBL::Text("Popup_Shortage_Title"), TBL::Text("Popup_Exchange_Info_Shortage"));
    return;
  }
  VeltraneApp& app = VeltraneApp::Instance();
  exchange.needGoodsItemID = app.GetGameConstantDataIntValue(constant_prefix + "ItemID");
  exchange.needCount = app.GetGameConstantDataIntValue(constant_prefix + "ItemAmount");
  ShowShopChangeListPopup(exchange);
}

Ref<ShopChangeListPopup> ShopChangeListPopup::ShowShopChangeListPopup(const Exchange& exchange) {
  return OpenWindow<ShopChangeListPopup>("ShopChangeListPopup", exchange);
}

Ref<ShopChangeListPopup> ShopChangeListPopup::GetPopup() {
  return GetWindow<ShopChangeListPopup>("ShopChangeListPopup");
}

void ShopChangeListPopup::SetPopup(const Exchange& exchange) {
  NeedItemID = exchange.needGoodsItemID;
  ItemCount = exchange.needCount;
  ShopType = exchange.shopType;
  PackageType = exchange.packageType;
  Text->text = engine::Format(TBL::Text("Popup_Exchange_Info"), ClampedDifference(exchange.maxCount, exchange.count));
  GoodsButton->SetObjectActive(NeedItemID > 0 && ItemCount > 0);
  if (const auto item = TBL::ITEMDATA_TABLE::FindById(NeedItemID)) GoodsIcon->sprite = item->ImagePath;
  GoodsPrice->text = StringUtil::Goods(ItemCount);
  AdsButton->SetObjectActive(exchange.EnableAdsProcess);
}

void ShopChangeListPopup::OnClickOK(int param_value) {
  OnClick_Close();
  if (param_value == 0) {
    const auto item = TBL::ITEMDATA_TABLE::FindById(NeedItemID);
    const UserItemType type = item ? item->ItemType : UserItemType::None;
    if (User().NeedCostItemCount(type, ItemCount))
      NetworkVeltrane::SendUserShopRotate(ShopType, PackageType, /*is_cash=*/1);
    else
      SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(type, /*mentions_shortage=*/true, nullptr);
    return;
  }
  if (!MobileAdsManager::Instance().IsEnableWatchAds(/*show_error_message=*/true)) return;
  const DateTime end_time = ShopManager::Instance().ShopEndTime;
  MobileAdsManager::Instance().WatchAd(
      ADRequestType::ShopRotationChange, {&Network(), [shop = ShopType, package = PackageType, end_time](int) {
    // The server also replaces the bonus offers at the beginning of each day. If this happened during the advert, the
    // player already has new offers, and does not need the exchange.
    if (shop == ::ShopType::Bonus && ShopManager::Instance().ShopEndTime != end_time) return;
    NetworkVeltrane::SendUserShopRotate(shop, package, /*is_cash=*/0);
  }});
}
