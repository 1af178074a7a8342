#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks for confirmation before something is bought. It stays open until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  // Places for pictures: all of them for many cards, the last for few, the first for other products.
  List<Ref<SceneObject>> transformPos;
  List<Ref<SceneObject>> PrefabList;  // the pictures
  Ref<Label> Title, ItemCountText;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsCount;
  Ref<SceneObject> GoodsBtn, FreeBtn;
  Ref<ShopProductSlot> curSlot;
  Ref<EmoticonAni> ShopBuyPopupEmoticonAni;
  float onLastClickTime = -1;  // seconds

  static Ref<ShopBuyPopup> ShowShopBuyPopup(Ref<ShopProductSlot> slot);
  static Ref<ShopBuyPopup> GetPopup();
  void SetPopup(Ref<ShopProductSlot> slot);
  void OnClickOK();
  void OnClickClose() { OnClick_Close(); }

  void OnFrame() override;
  void OnHidden() override;
};
