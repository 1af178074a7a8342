#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks for confirmation before the player buys a product. Stays open until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  // Five places for pictures of the product. Many cards use all places, few cards only the last one, and all other
  // products only the first one.
  List<Ref<SceneObject>> transformPos;
  List<Ref<SceneObject>> PrefabList;  // the pictures of the product
  Ref<Label> Title, ItemCountText;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsCount;
  Ref<SceneObject> GoodsBtn, FreeBtn;
  Ref<ShopProductSlot> curSlot;
  Ref<EmoticonAni> ShopBuyPopupEmoticonAni;
  float onLastClickTime = -1;  // game time in seconds

  static Ref<ShopBuyPopup> ShowShopBuyPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }

  void OnFrame() override;
  void OnHidden() override;
};
