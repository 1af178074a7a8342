#pragma once
#include "protocol/enums.h"
#include "ui/ui_popup_base.h"

// Exchanges offers for others, for an item or for an advert that is watched.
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

  // The price stands in the game's constants `cost`ItemID and `cost`ItemAmount. Without an exchange left it says so.
  static void Ask(int used, int most, const std::string& cost, ::ShopType shopType, ::PackageType packageType);
  static Ref<ShopChangeListPopup> ShowShopChangeListPopup(int count, int maxCount, int needGoodsItemID, int needCount,
      ::ShopType shopType, ::PackageType packageType, bool EnableAdsProcess);

  static Ref<ShopChangeListPopup> GetPopup();
  void SetPopup(int count, int maxCount, int needGoodsItemID, int needCount, ::ShopType shopType,
      ::PackageType packageType, bool EnableAdsProcess);
  void OnClickOK(int ParamValue);  // 0 pays with the item
  void OnClickClose() { OnClick_Close(); }
};
