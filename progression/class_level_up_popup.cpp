#include "progression/class_level_up_popup.h"

#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "tables/progress_tables.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(ClassLevelUpPopup, UIPopupBase) {
  FIELDS(ClassIconImage, ClassLevelText)
  CALLS(Close)
}

Ref<ClassLevelUpPopup> ClassLevelUpPopup::ShowClassLevelUpPopup(int ShowClassLevel) {
  constexpr int Fanfare = 100060;
  Sounds().PlaySound(Fanfare);
  return OpenWindow<ClassLevelUpPopup>("ClassLevelUpPopup", ShowClassLevel);
}

Ref<ClassLevelUpPopup> ClassLevelUpPopup::GetPopup() { return GetWindow<ClassLevelUpPopup>("ClassLevelUpPopup"); }

void ClassLevelUpPopup::SetPopup(int value) {
  ClassLevel = value;
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(value)) ClassIconImage->sprite = row->ImagePath;
  ClassLevelText->text = engine::ToText(value);
}

void ClassLevelUpPopup::OnClick_Close() {
  const int current_class = User().m_iClass;  // may have dropped since the popup opened
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder)
    lobby->SetLobbyAvatarEffect(std::min(ClassLevel, current_class), current_class >= ClassLevel);
  UIPopupBase::OnClick_Close();
}
