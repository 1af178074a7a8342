#pragma once
#include "protocol/enums.h"
#include "ui/ui_popup_base.h"

// Exchanges offers for new ones. The player pays with an item or by watching an advert.
class ShopChangeListPopup : public UIPopupBase {
 public:
  Ref<Label> Text;
  Ref<Button> GoodsButton;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsPrice;
  Ref<Button> AdsButton;
  int NeedItemID = 0, ItemCount = 0;
  ::ShopType ShopType{};
  ::PackageType PackageType{};

  // `cost` is the beginning of two game constants for the price, which end in ItemID and ItemAmount. If no exchange is
  // left, this only tells the player so.
  static void ShowIfExchangesLeft(
      int used, int max, const std::string& cost_constant, ::ShopType shopType, ::PackageType packageType);
  static Ref<ShopChangeListPopup> ShowShopChangeListPopup(int count, int maxCount, int needGoodsItemID, int needCount,
      ::ShopType shopType, ::PackageType packageType, bool EnableAdsProcess);

  static Ref<ShopChangeListPopup> GetPopup();
  void SetPopup(int count, int maxCount, int needGoodsItemID, int needCount, ::ShopType shopType,
      ::PackageType packageType, bool EnableAdsProcess);
  void OnClickOK(int ParamValue);  // 0 pays with the item, other values with an advert
  void OnClickClose() { OnClick_Close(); }
};
