#pragma once
#include "protocol/enums.h"
#include "ui/ui_popup_base.h"

// Asks whether to exchange some offers of the shop for new ones. The player pays for this, or watches an advert.
class ShopChangeListPopup : public UIPopupBase {
 public:
  Ref<Label> Text;
  Ref<Button> GoodsButton;  // pays for the exchange
  Ref<Picture> GoodsIcon;   // icon of the currency
  Ref<Label> GoodsPrice;
  Ref<Button> AdsButton;
  int NeedItemID = 0, ItemCount = 0;  // the price: ITEMDATA id of the currency, and the amount
  ::ShopType ShopType{};
  ::PackageType PackageType{};

  struct Exchange {
    int count = 0;            // exchanges that the player has made today
    int maxCount = 0;         // exchanges that are allowed each day
    int needGoodsItemID = 0;  // ITEMDATA id of the currency
    int needCount = 0;        // price in this currency
    ::ShopType shopType{};
    ::PackageType packageType{};
    bool EnableAdsProcess = true;  // the player can watch an advert instead of paying
  };
  // Opens the popup, or shows a notice if the player has no exchange left today. Reads the price from the game
  // constants `constant_prefix` + "ItemID" and `constant_prefix` + "ItemAmount", and ignores the price in `exchange`.
  static void ShowIfExchangesLeft(Exchange exchange, const std::string& constant_prefix);
  static Ref<ShopChangeListPopup> ShowShopChangeListPopup(const Exchange& exchange);

  static Ref<ShopChangeListPopup> GetPopup();
  void SetPopup(const Exchange& exchange);
  void OnClickOK(int param_value);  // 0: the player pays; any other value: the player watches an advert
  void OnClickClose() { OnClick_Close(); }
};
