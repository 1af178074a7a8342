#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks for confirmation before the player buys a product. Stays open until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  // Five places for the product's picture. It is shown at the first place or, for a card, at the last one. For many
  // copies of a card, it is shown at all five.
  List<Ref<SceneObject>> transformPos;
  List<Ref<SceneObject>> PrefabList;  // the visible copies of the picture
  Ref<Label> Title, ItemCountText;
  Ref<Picture> GoodsIcon;              // the currency
  Ref<Label> GoodsCount;               // the price
  Ref<SceneObject> GoodsBtn, FreeBtn;  // buttons that buy the product; which one is shown depends on the price
  Ref<ShopProductSlot> curSlot;
  Ref<EmoticonAni> ShopBuyPopupEmoticonAni;
  float onLastClickTime = -1;  // in seconds of game time

  static Ref<ShopBuyPopup> ShowShopBuyPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }

  void OnFrame() override;
  void OnHidden() override;
};
