#include "ui/portrait.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

static void Show(Picture& picture, const std::string& path) {
  if (!path.empty()) picture.sprite = path;
}

void ShowPortrait(int card, Picture& background, Picture& face) {
  const auto known = User().GetCardDataInfo(card);
  if (!known) return;
  Show(background, known->RatingBG_Path());
  if (const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1)))
    Show(face, grade->ImagePathBattle);
}

void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame) {
  ShowPortrait(card, background, face);
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(player_class)) Show(frame, row->ClassFrameImagePath);
}
