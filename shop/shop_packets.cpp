// Requests and answers about the shop and coupons.
#include "shop/shop_packets.h"

#include "account/analytics_event_manager.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "protocol/shop_generated.h"
#include "shop/shop_manager.h"
#include "tables/text_tables.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

bool SendUserShopBuyItem(int shop_id, int item_id, ShopType shop_type, PackageType package_type) {
  return SendUnlessPending<C2S_User_Shop_Buy>(shop_type, package_type, shop_id, item_id);
}
void SendUserShopRotate(ShopType shop_type, PackageType package_type, std::uint8_t is_cash) {
  if (!Network().TryBeginRequest<C2S_User_Shop_Rotate>()) return;
  // SendReliably ensures that the request doesn't get lost after the player has watched an advert for it.
  const bool has_watched_advert = is_cash == 0;
  if (has_watched_advert)
    SendReliably<C2S_User_Shop_Rotate>(shop_type, package_type, is_cash);
  else
    Send<C2S_User_Shop_Rotate>(shop_type, package_type, is_cash);
}
void SendRequestCouponUse(const std::string& coupon_string) {
  SendUnlessPending<C2S_User_Coupon_Update>(coupon_string);
}

// ---- answers ----

namespace {

constexpr int CannotAfford = 4;  // the NResult of a purchase that the player can't afford

void RefreshShopDot() { RefreshDot(RedDotContentsType::ShopPage); }

void OnRecvUserShopData(const S2C_User_Shop_Data& notice) {
  if (!notice.StUserShopPack()) return;
  ShopManager& shop = ShopManager::Instance();
  shop.SetProduct(*notice.StUserShopPack());
  if (!UI().IsCurrentShowShopPage()) shop.ShopNewRedDot = true;
  RefreshShopDot();
}

// Returns the name of a currency for the analytics service, or null if the item is no currency.
const char* CurrencyName(UserItemType type) {
  switch (type) {
    case UserItemType::Gold: return "gold";
    case UserItemType::Cash:
    case UserItemType::ChargedCash: return "diamond";
    default: return nullptr;
  }
}

void ReportPurchase(const S2C_User_Shop_Buy& answer, const List<UserItemInfo>& costs) {
  if (costs.empty()) return;
  const std::string product = engine::Format("{0}_{1}", answer.EShopType(), answer.EPackageType());
  const std::int64_t price = -std::int64_t{costs[0].ItemCount};  // the server sends costs as negative amounts
  if (const char* currency = CurrencyName(costs[0].ItemType))
    AnalyticsEventManager::Instance().SendAE_Purchase(currency, price, product);
}

void OnRecvUserShopBuy(const S2C_User_Shop_Buy& answer) {
  Network().EndRequest<C2S_User_Shop_Buy>();
  const engine::Finally close_popups{ShopManager::CloseConfirmationPopups};
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(answer.NResult() == CannotAfford
                               ? TBL::Text("Popup_ShortageCost_Info")
                               : engine::Format(TBL::Text("Popup_Shop_Wrong"), answer.NResult()));
    return;
  }
  const Reward reward = AddRewardToAccount(answer);
  ReportPurchase(answer, reward.costs);
  const Ref<SceneObject> bought_slot = ShopManager::Instance().Select();
  ShowReward(reward, bought_slot ? engine::WorldPosition(*bought_slot) : Vector3());
  RefreshShopDot();
  if (!std::ranges::count(reward.gains, UserItemType::SeasonPassTicket, &UserItemInfo::ItemType)) return;
  AnalyticsEventManager::Instance().SetSeasonPassProperty(User().m_bSeasonPass);
  // After buying the season pass, the player sees its page, unless the player has left the lobby in the meantime.
  if (UI().currentUI == CurrentUIType::Lobby) UI().LobbyUIPanelHolder->OnClickSeasonPass();
}

void OnRecvUserShopRotate(const S2C_User_Shop_Rotate& answer) {
  Network().EndRequest<C2S_User_Shop_Rotate>();
  if (answer.NResult() != 0) return;
  User().AddReward(ItemsOf(answer.StChangedItemInfoList()));  // the list contains only the price, as a negative amount
  User().AmountsChanged();
}

void OnRecvUserCouponResult(const S2C_User_Coupon_Update& answer) {
  Network().EndRequest<C2S_User_Coupon_Update>();
  UI().OnRecvUseCouponResult(answer.NResult());
}

}  // namespace

void PacketHandler::AddShopHandlers() {
  AddAction(OnRecvUserShopData, OnRecvUserShopBuy, OnRecvUserShopRotate, OnRecvUserCouponResult);
}

}  // namespace NetworkVeltrane
