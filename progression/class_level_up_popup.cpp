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

Ref<ClassLevelUpPopup> ClassLevelUpPopup::ShowClassLevelUpPopup(int player_class) {
  Sounds().PlayFanfare();
  return OpenWindow<ClassLevelUpPopup>("ClassLevelUpPopup", player_class);
}

Ref<ClassLevelUpPopup> ClassLevelUpPopup::GetPopup() { return GetWindow<ClassLevelUpPopup>("ClassLevelUpPopup"); }

void ClassLevelUpPopup::SetPopup(int player_class) {
  ClassLevel = player_class;
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(player_class)) ClassIconImage->sprite = row->ImagePath;
  ClassLevelText->text = engine::ToText(player_class);
}

void ClassLevelUpPopup::OnClick_Close() {
  // The player's class may have changed since the popup was opened. If it is lower now, the lobby shows the lower
  // class, without the effect for a new class. If it is higher, another popup will announce the higher class.
  const int current_class = User().m_iClass;
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder)
    lobby->SetLobbyAvatarEffect(std::min(ClassLevel, current_class), current_class >= ClassLevel);
  UIPopupBase::OnClick_Close();
}
