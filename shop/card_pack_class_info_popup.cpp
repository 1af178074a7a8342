#include "shop/card_pack_class_info_popup.h"

#include "account/user_info_manager.h"
#include "core/resource_manager.h"
#include "shop/card_pack_info_popup.h"
#include "tables/card_pack_tables.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"
#include "ui/window_opener.h"

COMPONENT(CardPackClassInfoPopup, UIPopupBase) {
  FIELDS(Slots, ClassText, Prev, Next)
  CALLS(NextClassInfo, PrevClassInfo, OnClickSlot, OnClickClose)
}

Ref<CardPackClassInfoPopup> CardPackClassInfoPopup::ShowCardPackClassInfoPopup() {
  return OpenWindow<CardPackClassInfoPopup>("CardPackClassInfoPopup");
}
Ref<CardPackClassInfoPopup> CardPackClassInfoPopup::GetPopup() {
  return GetWindow<CardPackClassInfoPopup>("CardPackClassInfoPopup");
}

void CardPackClassInfoPopup::SetPopup() {
  SelectClass = User().m_iClass;
  SetCardpackIcon();
}

void CardPackClassInfoPopup::ChangeClass(int difference) {
  SelectClass += difference;
  SetCardpackIcon();
}

void CardPackClassInfoPopup::SetCardpackIcon() {
  cardPackHelpData = TBL::CARDPACKHELPDATA_TABLE::FindById(SelectClass);
  ClassText->text = TBL::ClassName(SelectClass);
  Prev->SetObjectActive(SelectClass > 1);
  Next->SetObjectActive(SelectClass < std::ssize(TBL::CARDPACKHELPDATA_TABLE::Rows()));
  for (const auto& [_, picture] : pictures_)
    if (picture) picture->SetActive(false);
  for (size_t i = 0; i < Slots.size(); ++i) {
    const bool has_pack = cardPackHelpData && i < cardPackHelpData->SlotPackID.size();
    // SlotPackID contains keys made by TBL::PackKey. Each key is the sum of the pack's ITEMDATA id and the class.
    const int pack_item = has_pack ? cardPackHelpData->SlotPackID[i] - SelectClass : 0;
    ShowPack(*Slots[i], pack_item);
  }
}

void CardPackClassInfoPopup::ShowPack(Button& slot, int pack_item) {
  const auto row = TBL::ITEMDATA_TABLE::FindById(pack_item);
  Ref<SceneObject> picture;
  if (row) {
    Ref<SceneObject>& existing_picture = pictures_[pack_item];
    if (!existing_picture)
      existing_picture = ResourceManager::Instance().InstantiateAsChild(row->ShopPrefab, slot.object());
    picture = existing_picture;
  }
  slot.interactable = bool(picture);
  if (const Ref name = slot.object().GetInChildren<Label>()) name->text = picture ? TBL::Text(row->Name) : "";
  if (!picture) return;
  if (picture->parent() != &slot.object()) picture->SetParent(slot.object());
  picture->SetActive(true);
}

void CardPackClassInfoPopup::OnClickSlot(int index) {
  CardPackInfoPopup::ShowCardPackInfoPopup(cardPackHelpData->SlotPackID[index], SelectClass);
}
