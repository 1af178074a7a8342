#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks the player to confirm the purchase of a product. After that, stays open until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  // Five places for the product's picture. Up to 5 copies of a card use only the last place, more copies use all
  // places, and any other product uses the first.
  List<Ref<SceneObject>> transformPos;
  List<Ref<SceneObject>> PrefabList;  // the visible copies of the picture
  Ref<Label> Title, ItemCountText;
  Ref<Picture> GoodsIcon;              // icon of the currency
  Ref<Label> GoodsCount;               // the price
  Ref<SceneObject> GoodsBtn, FreeBtn;  // buttons that buy the product; FreeBtn is only shown for free products
  Ref<ShopProductSlot> curSlot;
  Ref<EmoticonAni> ShopBuyPopupEmoticonAni;
  float onLastClickTime = -1;  // game time of the last press on GoodsBtn or FreeBtn, in seconds; detects double clicks

  static Ref<ShopBuyPopup> ShowShopBuyPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }

  void OnFrame() override;
  void OnHidden() override;
};
