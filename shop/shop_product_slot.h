#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

class EmoticonAni;
class ItemIcon;

namespace TBL {
struct ITEMDATA;
}

// Part of a product's picture. Shows the amount, what an event adds to it, and the rating of a card.
class ShopItemPrefab : public Component {
 public:
  Ref<SceneObject> ItemCount, EventItemCount;
  Ref<Label> ItemCountText, EventItemCountText;
  Ref<Picture> CardBack;  // background in the colour of the card's rating

  void Show(const TBL::ITEMDATA& item, int count);

  // Creates the picture `image` of ITEMSHOPIMAGEDATA, and destroys the previous one.
  static Ref<SceneObject> Make(int image, SceneObject& place, Ref<SceneObject> replaced);
};

// A product on a shelf.
class ShopProductSlot : public Component {
 public:
  Ref<Label> price;  // price as text, for products that cost no item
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
  int itemPrice = 0, itemGoodsId = 0;  // 0 if the product costs no item
  int shopID = 0;
  Shared<const TBL::ITEMDATA> slotItemData;
  Shared<const TBL::SHOPDATA> shopData;  // empty on the bonus shelf
  ShopDivisionType divisionType{};
  Ref<Label> CardpackClass;
  Ref<EmoticonAni> ShopEmoticonAni;

  void SetSlot(const TBL::SHOPDATA& data);
  void SetShop(int shopID, int itemID, int Count, int goodsId, int itemPrice, const std::string& priceString, bool free,
      int randomID, int sequenceID, bool PossiblePurchase);
  void OnClick();
  // Requests the purchase unless another one is pending. If the player can't pay, returns false and offers to go to the
  // shelf with that currency.
  bool Buy();

  void OnFrame() override;

 private:
  void Show(int item, int image, int count);
  void ShowPrice(int currency, int amount, const std::string& text_key);
};
