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
  UpdateCountdown(type == ShopProductGrop::Emoticon);
  if (restButton) restButton->SetObjectActive(false);
  for (size_t i = 0; i < list.size(); ++i) ShowSlot(i).SetSlot(*list[i]);
  HideSlotsFrom(list.size());
  SetName();
}

void ShopProductGroupItem::SetBonusGroup() {
  SetName();
  UpdateCountdown(true);
  const ShopManager& shop = ShopManager::Instance();
  if (!shop.BonusShopData) {
    HideSlotsFrom(0);
    return;
  }
  const auto& offers = shop.BonusShopData->bonusShopList;
  const size_t shown_count = std::min(offers.size(), MaxBonusOffers);
  for (size_t i = 0; i < shown_count; ++i) {
    const BonusShopItemData& offer = offers[i];
    ShowSlot(i).SetShop({.shopID = offer.shopID,
        .itemID = offer.itemID,
        .Count = offer.itemCount,
        .goodsId = offer.itemGoodsType,
        .itemPrice = offer.needGoodsCount,
        .free = offer.free,
        .randomID = offer.randomID,
        .sequenceID = offer.sequenceID,
        .PossiblePurchase = offer.PossiblePurchase});
  }
  HideSlotsFrom(shown_count);
  Rotate = shop.BonusShopData->RotationCount;
  MaxRotate = shop.BonusShopData->RotationCountMax;
  if (!restButton) return;
  ReplaceClickAction(*restButton, {this, [this] { OnClickRotation(); }});
}

ShopProductSlot& ShopProductGroupItem::ShowSlot(size_t index) {
  if (index >= slotList.size())
    slotList.push_back(PrefabConstData::Make("ShopItemSlot", object())->Get<ShopProductSlot>());
  slotList[index]->SetObjectActive(true);
  return *slotList[index];
}

void ShopProductGroupItem::HideSlotsFrom(size_t first_index) {
  for (size_t i = first_index; i < slotList.size(); ++i) slotList[i]->SetObjectActive(false);
}

void ShopProductGroupItem::UpdateCountdown(bool is_visible) {
  layoutGroup->top = is_visible ? HeadingHeightWithTime : HeadingHeight;
  Time->SetObjectActive(is_visible);
  if (!is_visible) {
    Countdown::Stop(Time->object());
    return;
  }
  productTime = ShopManager::Instance().ShopEndTime;
  Countdown::Start(Time->object(), productTime, {this, [this](TimeSpan left) {
    Time->text = engine::Format(TBL::Text("Shop_Package_ExchangeTime"), Countdown::TimeSTR(left));
  }});
}

void ShopProductGroupItem::SetName() {
  // In the order of ShopProductGrop, where None stands for the bonus offers.
  static constexpr const char* TextKeys[] = {"Shop_Bonus", "Shop_ItemBox", "Shop_Emoticon", "Shop_Cash", "Shop_Gold"};
  Name->text = TBL::Text(TextKeys[static_cast<size_t>(Type)]);
}

void ShopProductGroupItem::OnClickRotation() {
  const ShopChangeListPopup::Exchange exchange{
      .count = Rotate, .maxCount = MaxRotate, .shopType = ShopType::Bonus, .packageType = PackageType::None};
  ShopChangeListPopup::ShowIfExchangesLeft(exchange, "BonusRotation");
}
