#pragma once
#include "ui/ui_popup_base.h"

class EmoticonAni;
class ShopProductSlot;

// Asks before something is bought. It stays until the server has answered.
class ShopBuyPopup : public UIPopupBase {
 public:
  List<Ref<SceneObject>> transformPos;  // where pictures stand: many cards on all, few on the last, others on the first
  List<Ref<SceneObject>> PrefabList;    // the pictures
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
