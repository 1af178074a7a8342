#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

class EmoticonAni;
class ItemIcon;

namespace TBL {
struct ITEMDATA;
}

// The picture of a product, with its amount.
class ShopItemPrefab : public Component {
 public:
  Ref<SceneObject> ItemCount;
  Ref<SceneObject> EventItemCount;  // the higher amount that the player gets during an event
  Ref<Label> ItemCountText, EventItemCountText;
  Ref<Picture> CardBack;  // background in the colour of the card's rating (C, R, SR or SSR)

  void Show(const TBL::ITEMDATA& item, int count);

  // Destroys `previous`, and creates a new picture in `parent`. `image_id` is the picture's ITEMSHOPIMAGEDATA id.
  static Ref<SceneObject> ReplacePicture(int image_id, SceneObject& parent, Ref<SceneObject> previous);
};

// A tile in the shop that shows a product with its price.
class ShopProductSlot : public Component {
 public:
  struct BonusOffer {
    int shopID = 0, itemID = 0, Count = 0;
    int goodsId = 0;               // ITEMDATA id of the currency; 0 for free offers and for real money
    int itemPrice = 0;             // price in this currency
    std::string priceString = {};  // text key of a price in real money
    bool free = false;
    int randomID = 0, sequenceID = 0;  // the offer's row in BONUSSHOPRANDOMDATA or BONUSSHOPSEQDATA; the other id is 0
    bool PossiblePurchase = false;
  };

  Ref<Label> price;        // the price in real money
  Ref<Picture> goodsIcon;  // icon of the currency, such as gold or jewels
  Ref<Label> goodsPrice;   // the price in the currency of goodsIcon
  // FreePrice is shown for free products, priceOBJ for a price in real money, and GoodsObj for a price in a currency.
  Ref<SceneObject> FreePrice, priceOBJ, GoodsObj;
  Ref<Picture> eventImage;
  Ref<Label> name;
  Ref<SceneObject> PrefabPos;
  Ref<::ItemIcon> itemIcon;
  Ref<Picture> ItemImage;
  Ref<SceneObject> FreeBG, BuyComplete;
  Ref<SceneObject> prefab;  // the product's picture
  int ItemCount = 0;
  bool Free = false;
  int itemPrice = 0;
  int itemGoodsId = 0;  // ITEMDATA id of the currency; 0 for free products and for real money
  int shopID = 0;
  Shared<const TBL::ITEMDATA> slotItemData;
  Shared<const TBL::SHOPDATA> shopData;  // null for bonus offers
  ShopDivisionType divisionType{};
  Ref<Label> CardpackClass;
  Ref<EmoticonAni> ShopEmoticonAni;

  void SetSlot(const TBL::SHOPDATA& data);  // shows a product that is not a bonus offer
  void SetShop(const BonusOffer& offer);    // shows a bonus offer
  void OnClick();
  // Sends a request to buy the product, and returns true. If the player can't afford the product, only opens a popup
  // that says so, and returns false.
  bool RequestPurchase();

  void OnFrame() override;

 private:
  void ShowProduct(int item_id, int image_id, int count);
  void ShowPrice(int currency_id, int amount, const std::string& text_key);
};
