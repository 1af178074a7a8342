#include "shop/shop_buy_card_pack_popup.h"

#include "account/user_info_manager.h"
#include "shop/shop_product_slot.h"
#include "tables/item_tables.h"
#include "ui/window_opener.h"

COMPONENT(ShopBuyCardPackPopup, CardPackContentsPopup) {
  FIELDS(Title, GoodsIcon, GoodsCount)
  CALLS(OnClickOK, OnClickClose)
}

Ref<ShopBuyCardPackPopup> ShopBuyCardPackPopup::ShowShopBuyCardPackPopup(Ref<ShopProductSlot> slot) {
  return OpenWindow<ShopBuyCardPackPopup>("ShopBuyCardPackPopup", slot);
}
Ref<ShopBuyCardPackPopup> ShopBuyCardPackPopup::GetPopup() {
  return GetWindow<ShopBuyCardPackPopup>("ShopBuyCardPackPopup");
}

void ShopBuyCardPackPopup::OnCreated() {
  UIPopupBase::OnCreated();
  // The contents of the pack depend on the player's class, and the class depends on the player's trophies. So the popup
  // is filled again when the number of trophies or any other amount changes.
  User().AmountsChanged.Add({this, [this] {
    if (shown() && curSlot) SetPopup(curSlot);
  }});
}

void ShopBuyCardPackPopup::SetPopup(Ref<ShopProductSlot> slot) {
  curSlot = slot;
  const int pack_item = slot->slotItemData->ItemID;
  ShowPack(pack_item, User().m_iClass);
  Title->text = TBL::Text(TBL::PurchaseTitleKey(slot->shopID, pack_item));
  GoodsIcon->SetObjectActive(!slot->Free);
  GoodsIcon->sprite = slot->goodsIcon->sprite;
  GoodsCount->text = slot->Free ? TBL::Text("Shop_Free") : std::string(slot->goodsPrice->text);
}

void ShopBuyCardPackPopup::OnClickOK() {
  // If the player can't afford the pack, RequestPurchase says so in another popup, and returns false. Otherwise, this
  // popup stays open until the server has answered.
  if (!curSlot->RequestPurchase()) OnClick_Close();
}
