#include "lobby/nollo_level_up_popup.h"

#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "tables/text_tables.h"

COMPONENT(NolloLevelUpPopup, UIPopupBase) {
  FIELDS(Level, MasteryPointText)
  CALLS(Close)
}

static const std::string& Path() { return PrefabConstData::Find("NolloLevelUpPopup"); }

Ref<NolloLevelUpPopup> NolloLevelUpPopup::ShowNolloLevelUpPopup(int level, int addMasteryPoint) {
  const auto popup = ShowPopup<NolloLevelUpPopup>(Path(), POPUP_TYPE::Normal);
  if (popup) popup->SetPopup(level, addMasteryPoint);
  return popup;
}

Ref<NolloLevelUpPopup> NolloLevelUpPopup::GetPopup() { return UIPopupBase::GetPopup<NolloLevelUpPopup>(Path()); }

void NolloLevelUpPopup::SetPopup(int level, int addMasteryPoint) {
  object().rectangle()->Fill();
  object().rotation = Vector3{};
  ShowLevel = level;
  Level->text = std::to_string(level);
  MasteryPointText->text = engine::Format(TBL::Text("Event_Mastery0001"), addMasteryPoint);
}
