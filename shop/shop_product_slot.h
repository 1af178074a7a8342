#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "shop/shop_manager.h"

class EmoticonAni;
class ItemIcon;

namespace TBL {
struct ITEMDATA;
}

// In the picture of a product: its amount, what an event adds, and the rating of a card.
class ShopItemPrefab : public Component {
 public:
  Ref<SceneObject> ItemCount, EventItemCount;
  Ref<Label> ItemCountText, EventItemCountText;
  Ref<Picture> CardBack;  // in the colour of its rating

  void Show(const TBL::ITEMDATA& item, int count);

  // From ITEMSHOPIMAGEDATA, in place of the one that was there.
  static Ref<SceneObject> Make(int image, SceneObject& place, Ref<SceneObject> before);
};

// A product on a shelf.
class ShopProductSlot : public Component {
 public:
  Ref<Label> price;  // in words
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
  int itemPrice = 0, itemGoodsId = 0;  // 0 when it costs no item
  int shopID = 0;
  Shared<const TBL::ITEMDATA> slotItemData;
  Shared<const TBL::SHOPDATA> shopData;  // none on the bonus shelf
  ShopDivisionType divisionType{};
  Ref<Label> CardpackClass;
  Ref<EmoticonAni> ShopEmoticonAni;

  void SetSlot(const TBL::SHOPDATA& data);
  void SetShop(int shopID, int itemID, int Count, int goodsId, int itemPrice, const std::string& priceString, bool free,
      int randomID, int sequenceID, bool PossiblePurchase);
  void OnClick();
  bool Buy();  // false when the player has too little, and is led to where he gets more

  void OnFrame() override;

 private:
  void Show(int item, int image, int count);
  void ShowPrice(int goods, int amount, const std::string& words);
};
