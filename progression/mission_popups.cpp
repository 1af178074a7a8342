#include "progression/mission_popups.h"

#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "progression/guide_mission_ui.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(GuideMissionPopup, UIPopupBase) { FIELDS(image) }
COMPONENT(MissionClearPopup, UIPopupBase) { CALLS(Close) }

void GuideMissionPopup::ShowGuideMissionPopup(const std::string& image_path) {
  if (const auto popup = ShowWindow<GuideMissionPopup>("GuideMissionPopup")) popup->SetPopup(image_path);
}

void MissionClearPopup::ShowMissionClearPopup() {
  Sounds().PlayFanfare();
  ShowWindow<MissionClearPopup>("MissionClearPopup");
}

void MissionClearPopup::OnClick_Close() {
  UIPopupBase::OnClick_Close();
  User().MissionSlotAction = true;
  if (const auto page = UI().guideMissionUI) page->GuideMissionChapterUpdate();
}
