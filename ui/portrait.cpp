#include "ui/portrait.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "tables/avatar_tables.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

static void ShowIfKnown(Picture& picture, const std::string& path) {
  if (!path.empty()) picture.sprite = path;
}

void ShowPortrait(int card, Picture& background, Picture& face) {
  auto card_data = User().GetCardDataInfo(card);
  if (!card_data) card_data = User().GetCardDataInfo(UserInfoManager::DefaultPreferCard);
  if (!card_data) return;
  ShowIfKnown(background, card_data->RatingBG_Path());
  ShowIfKnown(face, TBL::CardPicture(card_data->CardID, TBL::CardPictureKind::Small));
}

void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame) {
  ShowPortrait(card, background, face);
  if (const auto row = TBL::CLASSDATA_TABLE::FindById(player_class)) ShowIfKnown(frame, row->ClassFrameImagePath);
}

bool ShowAvatar(Picture& picture, int avatar, AvatarPictureKind kind) {
  const auto row = TBL::AVATARINFODATA_TABLE::FindById(avatar);
  // An empty AVTCardImageD hides the avatar everywhere in battles, so also on the panels, which use another picture.
  if (!row || (kind != AvatarPictureKind::Card && row->AVTCardImageD.empty())) return false;
  switch (kind) {
    case AvatarPictureKind::Card: picture.sprite = row->AVTCardImageB; break;
    case AvatarPictureKind::Battle: picture.sprite = row->AVTCardImageD; break;
    case AvatarPictureKind::Panel: picture.sprite = row->AVTCardImageE; break;
  }
  return true;
}
