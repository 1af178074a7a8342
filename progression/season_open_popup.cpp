#include "progression/season_open_popup.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

COMPONENT(ClassIcon, Component) {
  FIELDS(IconImage, starObj)
  CALLS(OnClick)
}
COMPONENT(SeasonOpenPopup, PageUI) {
  FIELDS(NonSeasonInfo, SeasonInfo, PrevSeason, NowSeason, PrevSeasonClassName, PrevSeasonTrophy, NowSeasonClassName)
  FIELDS(NowSeasonTrophy, SeasonImage, SeasonText, SeasonName)
  CALLS(OnClickLobby)
}

void ClassIcon::SetClassIcon(const std::string& image_path, int star_count) {
  IconImage->sprite = image_path;
  for (int stars_in_picture = 1; const auto& picture : starObj) {
    picture->SetActive(stars_in_picture == star_count);
    ++stars_in_picture;
  }
}

// The last parameter, the id of the new season, is not used, since the account already has it in CurSeasonID.
void SeasonOpenPopup::SetSeasonOpenPopup(
    bool took_part, int previous_class_id, int previous_trophy, int current_class_id, int current_trophy, int) {
  if (const auto season = TBL::SEASONDATA_TABLE::FindById(User().CurSeasonID)) {
    SeasonImage->sprite = season->ImagePath;
    SeasonText->text = TBL::Text(season->TitleText);
    SeasonName->text = TBL::Text(season->NumberText);
  }
  NonSeasonInfo->SetActive(!took_part);
  SeasonInfo->SetActive(took_part);
  const auto show_class = [](int id, int trophies, ClassIcon& icon, Label& name, Label& trophy) {
    trophy.text = engine::ToText(trophies);
    const auto row = TBL::CLASSDATA_TABLE::FindById(id);
    if (!row) return;
    icon.SetClassIcon(row->ImagePath, row->StarCount);
    name.text = TBL::Text(row->ClassString);
  };
  if (!took_part) return;
  show_class(previous_class_id, previous_trophy, *PrevSeason, *PrevSeasonClassName, *PrevSeasonTrophy);
  show_class(current_class_id, current_trophy, *NowSeason, *NowSeasonClassName, *NowSeasonTrophy);
}

void SeasonOpenPopup::OnClickClose(Action<> callback) {
  LeaveForLobby(Transition::BehindPicture, nullptr, {this, [this, callback] {
    object().Destroy();
    UI().LobbyUIPanelHolder->EnableLobbyProcess = true;
    callback();
  }});
}
