#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks the player to confirm the purchase of a product. After that, stays open until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  // Five places for the product's picture. A few copies of a card are shown as one picture, at the last place. Many
  // copies are shown as five pictures. All other products have one picture, at the first place.
  List<Ref<SceneObject>> transformPos;
  List<Ref<SceneObject>> PrefabList;  // the visible copies of the picture
  Ref<Label> Title, ItemCountText;
  Ref<Picture> GoodsIcon;              // icon of the currency
  Ref<Label> GoodsCount;               // the price
  Ref<SceneObject> GoodsBtn, FreeBtn;  // buttons that buy the product; FreeBtn is only shown for free products
  Ref<ShopProductSlot> curSlot;
  Ref<EmoticonAni> ShopBuyPopupEmoticonAni;
  float onLastClickTime = -1;  // when the player last pressed GoodsBtn or FreeBtn, in game seconds

  static Ref<ShopBuyPopup> ShowShopBuyPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }

  void OnFrame() override;
  void OnHidden() override;
};
