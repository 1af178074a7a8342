#include "ui/portrait.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame) {
  const auto show = [](Picture& picture, const std::string& path) {
    if (!path.empty()) picture.sprite = path;
  };
  if (const auto known = UserInfoManager::Instance().GetCardDataInfo(card)) {
    show(background, known->RatingBG_Path());
    if (const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card, 1)))
      show(face, grade->ImagePathBattle);
  }
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(player_class)) show(frame, row->ClassFrameImagePath);
}
