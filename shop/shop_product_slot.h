#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

class EmoticonAni;
class ItemIcon;

namespace TBL {
struct ITEMDATA;
}

// Part of a product's picture. Shows the amount, the higher amount during an event, and the rating of a card.
class ShopItemPrefab : public Component {
 public:
  Ref<SceneObject> ItemCount, EventItemCount;
  Ref<Label> ItemCountText, EventItemCountText;
  Ref<Picture> CardBack;  // background in the colour of the card's rating

  void Show(const TBL::ITEMDATA& item, int count);

  // Creates the picture with this ITEMSHOPIMAGEDATA id, and destroys the previous one.
  static Ref<SceneObject> ReplacePicture(int image_id, SceneObject& parent, Ref<SceneObject> previous);
};

// A product on a shelf.
class ShopProductSlot : public Component {
 public:
  struct BonusOffer {
    int shopID = 0, itemID = 0, Count = 0;
    int goodsId = 0, itemPrice = 0;  // price: ITEMDATA id of the currency, and amount
    std::string priceString = {};    // text key of the price in real money, if goodsId is 0
    bool free = false;
    int randomID = 0, sequenceID = 0;  // for TBL::BonusPicture
    bool PossiblePurchase = false;
  };

  Ref<Label> price;  // the price in real money
  Ref<Picture> goodsIcon;
  Ref<Label> goodsPrice;
  Ref<SceneObject> FreePrice, priceOBJ, GoodsObj;
  Ref<Picture> eventImage;
  Ref<Label> name;
  Ref<SceneObject> PrefabPos;
  Ref<::ItemIcon> itemIcon;
  Ref<Picture> ItemImage;
  Ref<SceneObject> FreeBG, BuyComplete;
  Ref<SceneObject> prefab;  // the picture
  int ItemCount = 0;
  bool Free = false;
  int itemPrice = 0;
  int itemGoodsId = 0;  // ITEMDATA id of the currency; 0 for free products and for real money
  int shopID = 0;
  Shared<const TBL::ITEMDATA> slotItemData;
  Shared<const TBL::SHOPDATA> shopData;  // empty on the bonus shelf
  ShopDivisionType divisionType{};
  Ref<Label> CardpackClass;
  Ref<EmoticonAni> ShopEmoticonAni;

  void SetSlot(const TBL::SHOPDATA& data);
  void SetShop(const BonusOffer& offer);
  void OnClick();
  // Sends the request unless the previous one is still unanswered. If the player can't pay, returns false and offers to
  // go to the shelf with that currency.
  bool RequestPurchase();

  void OnFrame() override;

 private:
  void ShowProduct(int item_id, int image_id, int count);
  void ShowPrice(int currency_id, int amount, const std::string& text_key);
};
