#pragma once
#include "protocol/enums.h"
#include "ui/ui_popup_base.h"

// Lets the player exchange offers of the shop for new ones, and pay for this with an item or by watching an advert.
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

  struct Exchange {
    int count = 0, maxCount = 0;             // exchanges of the day: made, and allowed
    int needGoodsItemID = 0, needCount = 0;  // price: ITEMDATA id of the currency, and amount
    ::ShopType shopType{};
    ::PackageType packageType{};
    bool EnableAdsProcess = true;  // the player can watch an advert instead of paying
  };
  // Opens the popup or, if all exchanges of the day are used, only says so. The price is in two game constants, whose
  // names are `cost_constant` followed by ItemID and ItemAmount.
  static void ShowIfExchangesLeft(Exchange exchange, const std::string& cost_constant);
  static Ref<ShopChangeListPopup> ShowShopChangeListPopup(const Exchange& exchange);

  static Ref<ShopChangeListPopup> GetPopup();
  void SetPopup(const Exchange& exchange);
  void OnClickOK(int ParamValue);  // 0 pays with the item, any other value with an advert
  void OnClickClose() { OnClick_Close(); }
};
