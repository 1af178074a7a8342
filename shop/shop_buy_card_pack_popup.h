#pragma once
#include "shop/card_pack_contents_popup.h"

class ShopProductSlot;

// Shows the contents of a card pack, and asks the player to confirm the purchase. The contents depend on the player's
// class, which is a rank.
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
