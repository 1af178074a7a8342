#include "shop/shop_product_slot.h"

#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "core/resource_manager.h"
#include "core/string_util.h"
#include "lobby/emoticon_ani.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "shop/shop_buy_card_pack_popup.h"
#include "shop/shop_buy_popup.h"
#include "shop/shop_packets.h"
#include "tables/card_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

COMPONENT(ShopItemPrefab, Component) {
  FIELDS(ItemCount, EventItemCount, ItemCountText, EventItemCountText)
  OPTIONAL(CardBack)
}
COMPONENT(ShopProductSlot, Component) {
  FIELDS(price, goodsIcon, goodsPrice, FreePrice, priceOBJ, GoodsObj, eventImage, name, PrefabPos, FreeBG, BuyComplete,
      CardpackClass)
  OPTIONAL(itemIcon, ItemImage)
  CALLS(OnClick)
}

using TBL::ITEMDATA_TABLE, TBL::SHOPDATA_TABLE;

// ---- the picture ----

void ShopItemPrefab::Show(const TBL::ITEMDATA& item, int count) {
  ItemCount->SetActive(true);
  EventItemCount->SetActive(false);
  // Most amounts are shown as "X5", but amounts of gold, jewels and points have no X. The types of these items come
  // before Card in UserItemType.
  ItemCountText->text = engine::Format(item.ItemType < UserItemType::Card ? "{0:#,0}" : "X{0}", count);
  if (const auto card = CardBack ? TBL::CARDDATA_TABLE::FindById(item.ItemID) : nullptr)
    if (const auto frame = TBL::RatingFrame(card->CardRating)) CardBack->sprite = frame->CardRatingBG;
}

Ref<SceneObject> ShopItemPrefab::ReplacePicture(int image_id, SceneObject& parent, Ref<SceneObject> previous) {
  if (previous) previous->Destroy();
  const auto row = TBL::ITEMSHOPIMAGEDATA_TABLE::FindById(image_id);
  return row ? ResourceManager::Instance().InstantiateAsChild(row->PrefabPath, parent) : nullptr;
}

// ---- the product ----

void ShopProductSlot::ShowProduct(int item_id, int image_id, int count) {
  slotItemData = ITEMDATA_TABLE::FindById(item_id);
  ItemCount = count;
  for (const Ref<SceneObject>& part : {FreePrice, GoodsObj, priceOBJ, BuyComplete, FreeBG}) part->SetActive(false);
  eventImage->SetObjectActive(false);
  if (ItemImage) ItemImage->SetObjectActive(false);
  if (itemIcon) itemIcon->SetObjectActive(false);
  itemPrice = itemGoodsId = 0;

  CardpackClass->SetObjectActive(slotItemData->ItemType == UserItemType::CardPack);
  CardpackClass->text = TBL::ClassTitle(User().m_iClass);

  prefab = ShopItemPrefab::ReplacePicture(image_id, *PrefabPos, prefab);
  ShopEmoticonAni = prefab ? prefab->GetInChildren<EmoticonAni>() : nullptr;
  if (ShopEmoticonAni) {
    ShopEmoticonAni->ShowInShop();
  } else if (const Ref picture = prefab ? prefab->GetInChildren<ShopItemPrefab>() : nullptr) {
    picture->Show(*slotItemData, count);
  }
}

void ShopProductSlot::ShowPrice(int currency_id, int amount, const std::string& text_key) {
  GoodsObj->SetActive(currency_id != 0);
  priceOBJ->SetActive(currency_id == 0);
  itemGoodsId = currency_id;
  itemPrice = amount;
  price->text = TBL::Text(text_key);
  if (currency_id == 0) return;
  const auto item = ITEMDATA_TABLE::FindById(currency_id);
  goodsIcon->sprite = item ? item->ImagePath : "";
  goodsPrice->text = StringUtil::Goods(amount);
}

static bool IsOwned(const TBL::SHOPDATA& data) {
  const auto emoticon = User().GetEmoticonDataInfo(data.ItemID);
  return emoticon && emoticon->IsHaved;
}

void ShopProductSlot::SetSlot(const TBL::SHOPDATA& data) {
  shopData = SHOPDATA_TABLE::FindById(data.ShopID);
  shopID = data.ShopID;
  divisionType = ShopDivisionType::Basic;
  Free = false;
  ShowProduct(data.ItemID, data.ItemShopImageID, data.ItemCount);
  name->text = TBL::Text(data.ShopNameText);

  eventImage->SetObjectActive(!data.TwicePointEvent.empty());
  eventImage->sprite = data.TwicePointEvent;
  const auto event_offer = SHOPDATA_TABLE::FindById(data.TwicePointIDForClient);
  if (const Ref picture = event_offer && prefab ? prefab->GetInChildren<ShopItemPrefab>() : nullptr) {
    picture->EventItemCount->SetActive(true);
    picture->EventItemCountText->text = StringUtil::Goods(event_offer->ItemCount);
  }

  if (IsOwned(data)) {
    BuyComplete->SetActive(true);
    return;
  }
  ShowPrice(data.MoneyID, data.MoneyCount, data.MoneyText);
}

void ShopProductSlot::SetShop(const BonusOffer& offer) {
  shopData = nullptr;
  shopID = offer.shopID;
  divisionType = ShopDivisionType::Bonus;
  Free = offer.free;
  ShowProduct(offer.itemID, TBL::BonusPictureId(offer.randomID, offer.sequenceID), offer.Count);
  name->text = TBL::Text(slotItemData->Name);
  FreeBG->SetActive(offer.free);
  if (!offer.PossiblePurchase)
    BuyComplete->SetActive(true);
  else if (offer.free)
    FreePrice->SetActive(true);
  else
    ShowPrice(offer.goodsId, offer.itemPrice, offer.priceString);
}

void ShopProductSlot::OnFrame() {
  if (!ShopEmoticonAni) return;
  const bool is_marked_as_owned = BuyComplete->active();
  if (shopData && !is_marked_as_owned && IsOwned(*shopData)) {
    SetSlot(*shopData);
    return;
  }
  if (UI().IsCurrentShowShopPage())
    ShopEmoticonAni->PlayInShop();
  else if (ShopEmoticonAni->CurEmoticonAnimationState != EmoticonAnimationState::Wait)
    ShopEmoticonAni->SetStop();
}

// ---- buying the product ----

void ShopProductSlot::OnClick() {
  if (BuyComplete->active()) return;
  if (!Free && itemGoodsId == 0) {
    ShopManager::RefuseMoneyPurchase();
    return;
  }
  // The answer to a purchase closes all confirmation popups. So no new one is opened until the answer has arrived.
  if (!Network().CanBeginRequest<NetworkVeltrane::C2S_User_Shop_Buy>()) return;
  if (slotItemData->ItemType == UserItemType::CardPack)
    ShopBuyCardPackPopup::ShowShopBuyCardPackPopup(this);
  else
    ShopBuyPopup::ShowShopBuyPopup(this);
}

bool ShopProductSlot::RequestPurchase() {
  const auto currency = Free || itemGoodsId == 0 ? nullptr : ITEMDATA_TABLE::FindById(itemGoodsId);
  if (currency && !User().NeedCostItemCount(currency->ItemType, itemPrice)) {
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(currency->ItemType, /*mentions_shortage=*/true, nullptr);
    return false;
  }
  const bool is_sent = NetworkVeltrane::SendUserShopBuyItem(
      shopID, slotItemData->ItemID, static_cast<ShopType>(divisionType), PackageType::None);
  if (is_sent) ShopManager::Instance().SelectSlot = this;
  return true;
}
