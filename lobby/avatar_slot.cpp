#include "lobby/avatar_slot.h"

#include "account/avatar_data_info.h"
#include "tables/avatar_tables.h"

COMPONENT(AvatarCard, Component) { FIELDS(BG, AvatarImage, Frame) }
COMPONENT(AvatarSlot, Component) {
  FIELDS(card, Cover, SelectObjPos, UseObj, button)
  OPTIONAL(NewCardMark)
}

void AvatarCard::SetCard(int avatar_id) {
  const auto avatar = TBL::AVATARINFODATA_TABLE::FindById(avatar_id);
  const auto frame = avatar ? TBL::AVATARCARDRATINGFRAMEDATA_TABLE::FindById(avatar->AVTCardRating) : nullptr;
  if (!frame) return;
  AvatarImage->sprite = avatar->AVTCardImageB;
  BG->sprite = frame->AVTCardRatingBG;
  Frame->sprite = frame->AVTCardRatingFrame;
}

void AvatarSlot::SetCard(Shared<AvatarDataInfo> avatar) {
  if (!avatar || avatar->AvatarID == 0) return;
  info = avatar;
  card->SetCard(info->AvatarID);
  Refresh();
}

void AvatarSlot::Refresh() {
  UseObj->SetActive(info->IsUsed);
  Cover->SetObjectActive(info->IsUsed || !info->IsHaved);
  RefreshNewMark();
}

void AvatarSlot::RefreshNewMark() {
  if (NewCardMark && info) NewCardMark->SetObjectActive(info->IsNew);
}
