#pragma once
#include "shop/card_pack_contents_popup.h"

class ShopProductSlot;

// Asks the player to confirm the purchase of a card pack. Shows its contents, which depend on the player's class.
class ShopBuyCardPackPopup : public CardPackContentsPopup {
 public:
  Ref<Label> Title;
  Ref<Picture> GoodsIcon;  // icon of the currency
  Ref<Label> GoodsCount;   // the price
  Ref<ShopProductSlot> curSlot;

  static Ref<ShopBuyCardPackPopup> ShowShopBuyCardPackPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyCardPackPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnCreated() override;
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }
};
