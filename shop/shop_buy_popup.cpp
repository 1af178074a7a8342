#include "shop/shop_buy_popup.h"

#include "engine/format.h"
#include "lobby/emoticon_ani.h"
#include "shop/shop_product_slot.h"
#include "tables/item_tables.h"
#include "ui/double_click.h"
#include "ui/window_opener.h"

COMPONENT(ShopBuyPopup, UIPopupBase) {
  FIELDS(transformPos, Title, ItemCountText, GoodsIcon, GoodsCount, GoodsBtn, FreeBtn)
  CALLS(OnClickOK, OnClickClose)
}

static constexpr int MinCardsForAllPictures = 6;
static constexpr size_t MaxPictures = 5;

Ref<ShopBuyPopup> ShopBuyPopup::ShowShopBuyPopup(Ref<ShopProductSlot> slot) {
  return OpenWindow<ShopBuyPopup>("ShopBuyPopup", slot);
}
Ref<ShopBuyPopup> ShopBuyPopup::GetPopup() { return GetWindow<ShopBuyPopup>("ShopBuyPopup"); }

void ShopBuyPopup::SetPopup(Ref<ShopProductSlot> slot) {
  curSlot = slot;
  ShopBuyPopupEmoticonAni = nullptr;
  Title->text = TBL::Text(TBL::PurchaseTitleKey(slot->shopID, slot->slotItemData->ItemID));
  FreeBtn->SetActive(slot->Free);
  GoodsBtn->SetActive(!slot->Free && slot->itemGoodsId != 0);
  GoodsIcon->sprite = slot->goodsIcon->sprite;
  GoodsCount->text = slot->goodsPrice->text;
  ItemCountText->SetObjectActive(slot->ItemCount >= 2);
  ItemCountText->text = engine::Format("X{0}", slot->ItemCount);

  for (const Ref<SceneObject>& picture : std::exchange(PrefabList, {}))
    if (picture) picture->Destroy();
  // Many copies of a card are shown at all places, a few at the last place, and other products at the first place.
  const bool is_card = slot->slotItemData->ItemType == UserItemType::Card;
  const size_t first_place = is_card && slot->ItemCount < MinCardsForAllPictures ? MaxPictures - 1 : 0;
  const size_t end_place = is_card ? MaxPictures : 1;
  for (size_t i = 0; i < transformPos.size(); ++i) {
    const bool is_used = i >= first_place && i < end_place;
    transformPos[i]->SetActive(is_used);
    if (!is_used || !slot->prefab) continue;
    SceneObject& picture = engine::Instantiate(*slot->prefab, *transformPos[i]);
    // The popup shows the amount only once, below all pictures, and not in each picture.
    if (const Ref amounts = picture.GetInChildren<ShopItemPrefab>()) {
      amounts->ItemCount->SetActive(false);
      amounts->EventItemCount->SetActive(false);
    }
    PrefabList.push_back(&picture);
  }
  if (slot->slotItemData->ItemType != UserItemType::Emoticon || PrefabList.empty()) return;
  ShopBuyPopupEmoticonAni = PrefabList.front()->GetInChildren<EmoticonAni>();
  ShopBuyPopupEmoticonAni->ShowInShop();
}

void ShopBuyPopup::OnFrame() {
  if (ShopBuyPopupEmoticonAni) ShopBuyPopupEmoticonAni->PlayInShop();
}

void ShopBuyPopup::OnHidden() {
  if (ShopBuyPopupEmoticonAni) ShopBuyPopupEmoticonAni->SetStop();
}

void ShopBuyPopup::OnClickOK() {
  if (IsDoubleClick(onLastClickTime)) return;
  // If the player can't afford the product, RequestPurchase says so in another popup, and returns false. Otherwise,
  // this popup stays open until the server has answered.
  if (!curSlot->RequestPurchase()) OnClick_Close();
}
