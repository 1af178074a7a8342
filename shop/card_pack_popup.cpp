#include "shop/card_pack_popup.h"

#include "core/prefab_const_data.h"
#include "ui/window_opener.h"

COMPONENT(CardPackPopup, UIPopupBase) {}

Ref<CardPackPopup> CardPackPopup::ShowCardPackPopup(Ref<LobbyCardPackSlot>) {
  return ShowWindow<CardPackPopup>("CardPackPopup");
}
Ref<CardPackPopup> CardPackPopup::GetPopup() {
  return PrefabConstData::IsExistPrefabInfo("CardPackPopup")
             ? UIPopupBase::GetPopup<CardPackPopup>(PrefabConstData::Find("CardPackPopup"))
             : nullptr;
}
