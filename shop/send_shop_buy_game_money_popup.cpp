#include "shop/send_shop_buy_game_money_popup.h"

#include "lobby/panel_holder.h"
#include "progression/season_pass_buy_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "ui/double_click.h"
#include "ui/page_ui.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(SendShopBuyGameMoneyPopup, UIPopupBase) {
  FIELDS(Title, Msg)
  CALLS(OnClickOK, OnClickClose)
}

Ref<SendShopBuyGameMoneyPopup> SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
    UserItemType item_type, bool mentions_shortage, Action<> action) {
  return OpenWindow<SendShopBuyGameMoneyPopup>("SendShopBuyGameMoneyPopup", item_type, mentions_shortage, action);
}

void SendShopBuyGameMoneyPopup::SetPopup(UserItemType item_type, bool mentions_shortage, Action<> action) {
  SendShopItemType = item_type;
  OK_Action = action;
  Title->text = TBL::Text("Popup_Shop_Move_Title");
  if (item_type == UserItemType::Gold)
    Msg->text = mentions_shortage ? TBL::Text("Popup_Shop_GoldMove") : TBL::Text("Popup_Shop_GoldMove_Text01");
  if (item_type == UserItemType::Cash)
    Msg->text = mentions_shortage ? TBL::Text("Popup_Shop_JewelMove") : TBL::Text("Popup_Shop_JewelMove_Text01");
  if (item_type == UserItemType::SeasonPassTicket && mentions_shortage) Msg->text = TBL::Text("Popup_MoveShop_Info");
}

void SendShopBuyGameMoneyPopup::OnClickOK() {
  if (IsDoubleClick(onLastClickTime)) return;
  GoToShop(SendShopItemType, {this, [this] {
    std::exchange(OK_Action, nullptr)();
    OnClick_Close();
  }});
}

// ---- going to the shop ----

static Ref<SceneObject> FindSection(const ShopPage& page, UserItemType item) {
  const auto find_group = [&](ShopProductGrop group) -> Ref<SceneObject> {
    const auto found = page.shopDic.find(group);
    return found == page.shopDic.end() ? nullptr : &found->second->object();
  };
  switch (item) {
    case UserItemType::SeasonPassTicket: return page.seasonPassItem;
    case UserItemType::Cash: return find_group(ShopProductGrop::Cash);
    case UserItemType::Gold: return find_group(ShopProductGrop::Gold);
    default: return nullptr;
  }
}

// Opens the shop page at the section that sells `item`. For the season pass, also opens the popup in which the player
// can buy the pass, unless another popup is open.
static void OpenShopAtSection(UserItemType item) {
  ShopManager& shop = ShopManager::Instance();
  const Ref<ShopPage> page = shop.shopPage;
  UI().LobbyUIPanelHolder->OnClick(PanelHolder::Shop);
  const Ref<SceneObject> section = page ? FindSection(*page, item) : nullptr;
  if (section) page->SetSelectUI(section);
  if (item != UserItemType::SeasonPassTicket) return;
  shop.OnShopButtonMoveChecker([] {
    if (!Popups().IsAnyOpen()) SeasonPassBuyPopup::ShowSeasonPassBuyPopup();
  });
}

void GoToShop(UserItemType item, Action<> then) {
  if (UI().currentUI == CurrentUIType::Lobby) {
    UI().LobbyUIPanelHolder->CloseEtcLobbyUI();
    OpenShopAtSection(item);
    then();
  } else if (UI().CurrentPage) {
    UI().CurrentPage->OnClickClose({&UI(), [item, then] {
      OpenShopAtSection(item);
      then();
    }});
  }
}
