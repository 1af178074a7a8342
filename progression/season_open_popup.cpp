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

void ClassIcon::SetClassIcon(const std::string& ImagePath, int StarCount) {
  IconImage->sprite = ImagePath;
  for (int stars_in_picture = 1; const auto& picture : starObj) {
    picture->SetActive(stars_in_picture == StarCount);
    ++stars_in_picture;
  }
}

// The last parameter, the id of the new season, is not used, since the account already has it in CurSeasonID.
void SeasonOpenPopup::SetSeasonOpenPopup(
    bool took_part, int PrevClassID, int PrevTrophy, int NowClassID, int NowTroph, int) {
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
  show_class(PrevClassID, PrevTrophy, *PrevSeason, *PrevSeasonClassName, *PrevSeasonTrophy);
  show_class(NowClassID, NowTroph, *NowSeason, *NowSeasonClassName, *NowSeasonTrophy);
}

void SeasonOpenPopup::OnClickClose(Action<> CallBack) {
  LeaveForLobby(Transition::BehindPicture, nullptr, {this, [this, CallBack] {
    object().Destroy();
    UI().LobbyUIPanelHolder->EnableLobbyProcess = true;
    CallBack();
  }});
}
