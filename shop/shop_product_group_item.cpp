#include "shop/shop_product_group_item.h"

#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "shop/shop_change_list_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_product_slot.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/ui_button_sound.h"

COMPONENT(ShopProductGroupItem, Component) { FIELDS(Name, Time, layoutGroup) }

static constexpr size_t MaxBonusOffers = 6;
static constexpr float HeadingHeight = 110, HeadingHeightWithTime = 155;

void ShopProductGroupItem::SetProductGroup(ShopProductGrop type, const List<Shared<const TBL::SHOPDATA>>& list) {
  Type = type;
  ShowTime(type == ShopProductGrop::Emoticon);
  if (restButton) restButton->SetObjectActive(false);
  for (size_t i = 0; i < list.size(); ++i) Slot(i).SetSlot(*list[i]);
  HideRest(list.size());
  SetName();
}

void ShopProductGroupItem::SetBonusGroup() {
  SetName();
  ShowTime(true);
  const ShopManager& shop = ShopManager::Instance();
  if (!shop.BonusShopData) {
    HideRest(0);
    return;
  }
  const auto& offers = shop.BonusShopData->bonusShopList;
  const size_t shown = std::min(offers.size(), MaxBonusOffers);
  for (size_t i = 0; i < shown; ++i) {
    const BonusShopItemData& offer = offers[i];
    Slot(i).SetShop(offer.shopID, offer.itemID, offer.itemCount, offer.itemGoodsType, offer.needGoodsCount, "",
        offer.free, offer.randomID, offer.sequenceID, offer.PossiblePurchase);
  }
  HideRest(shown);
  Rotate = shop.BonusShopData->RotationCount;
  MaxRotate = shop.BonusShopData->RotationCountMax;
  if (!restButton) return;
  ReplacePressAction(*restButton, {this, [this] { OnClickRotation(); }});
}

ShopProductSlot& ShopProductGroupItem::Slot(size_t index) {
  if (index >= slotList.size())
    slotList.push_back(PrefabConstData::Make("ShopItemSlot", object())->Get<ShopProductSlot>());
  slotList[index]->SetObjectActive(true);
  return *slotList[index];
}

void ShopProductGroupItem::HideRest(size_t used) {
  for (size_t i = used; i < slotList.size(); ++i) slotList[i]->SetObjectActive(false);
}

void ShopProductGroupItem::ShowTime(bool shown) {
  layoutGroup->top = shown ? HeadingHeightWithTime : HeadingHeight;
  Time->SetObjectActive(shown);
  if (!shown) {
    Countdown::Stop(Time->object());
    return;
  }
  productTime = ShopManager::Instance().ShopEndTime;
  Countdown::Start(Time->object(), productTime, {this, [this](TimeSpan left) {
    Time->text = engine::Format(TBL::Text("Shop_Package_ExchangeTime"), Countdown::TimeSTR(left));
  }});
}

void ShopProductGroupItem::SetName() {
  static constexpr const char* Keys[] = {"Shop_Bonus", "Shop_ItemBox", "Shop_Emoticon", "Shop_Cash", "Shop_Gold"};
  Name->text = TBL::Text(Keys[static_cast<size_t>(Type)]);
}

void ShopProductGroupItem::OnClickRotation() {
  ShopChangeListPopup::ShowIfExchangesLeft(Rotate, MaxRotate, "BonusRotation", ShopType::Bonus, PackageType::None);
}
