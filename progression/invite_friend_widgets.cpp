#include "progression/invite_friend_widgets.h"

#include "account/invite_friend_info.h"
#include "lobby/profile_packets.h"
#include "progression/invite_packets.h"
#include "tables/mission_tables.h"
#include "tables/text_tables.h"
#include "ui/portrait.h"

COMPONENT(InviteFriendRewardIcon, ItemIcon) { FIELDS(ReciveOn, ReciveComplete) }
COMPONENT(InviteFriendSlot, Component) {
  FIELDS(Empty, Friend, EmptyText, UserNickName, GuildName, reward, CharacterImage, CharacterBG, RankingFrame)
  CALLS(OnClickReward, OnClickFriendProfile)
}
COMPONENT(InviteFriendRewardSlot, Component) {
  FIELDS(CompleteObj, rewardIcons, rewardBtn, Dec, BtnText)
  CALLS(OnClickGetReward)
}

void InviteFriendRewardIcon::SetReward(
    int invite_reward_id, size_t item_index, bool shows_claim_button, bool is_taken) {
  const auto row = TBL::INVITEFRIENDREWARDDATA_TABLE::FindById(invite_reward_id);
  const bool exists = row && item_index < row->RewardItemID.size();
  SetObjectActive(exists);
  if (!exists) return;
  SetIcon(row->RewardItemID[item_index], row->RewardItemAmount[item_index], SpriteAlignment::TopLeft,
      SpriteAlignment::BottomLeft, /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
  ReciveOn->SetActive(shows_claim_button);
  ReciveComplete->SetActive(is_taken);
}

void UpdateClaimButton(Button& button, Label& text, InviteRewardGetState state) {
  button.interactable = state == InviteRewardGetState::Enable;
  text.text = state == InviteRewardGetState::Complete ? TBL::Text("Button_Clear") : TBL::Text("Button_Receive");
}

// ---- an invited friend ----

void InviteFriendSlot::SetInviteFriendSlot(Shared<InviteFriendInfoData> info) {
  FriendInfoData = info;
  const bool filled = !info->userID.empty();
  reward->SetReward(info->id, 0, filled && !info->isGetReward, filled && info->isGetReward);
  Empty->SetActive(!filled);
  Friend->SetActive(filled);
  const auto row = TBL::INVITEFRIENDREWARDDATA_TABLE::FindById(info->id);
  EmptyText->text = row ? TBL::Text(row->RewardTitleText) : "";
  if (!filled) return;
  ShowPortrait(info->PreferCardID, info->Class, *CharacterBG, *CharacterImage, *RankingFrame);
  UserNickName->text = info->NicName;
  GuildName->text = "";
}

void InviteFriendSlot::OnClickReward() {
  if (FriendInfoData) NetworkVeltrane::SendInviteFriendReward(FriendInfoData->userID, FriendInfoData->id);
}

void InviteFriendSlot::OnClickFriendProfile() {
  if (FriendInfoData) NetworkVeltrane::SendUserProfileLoad(FriendInfoData->UAID, FriendInfoData->ShardID);
}

// ---- the player's reward when an invited friend reaches a certain class ----

void InviteFriendRewardSlot::SetInviteFriendRewardSlot(Shared<InviteFriendRewardInfo> info) {
  rewardInfo = info;
  if (const auto row = TBL::INVITEFRIENDREWARDDATA_TABLE::FindById(info->id))
    if (const std::string text = TBL::Text(row->RewardTitleText); !text.empty()) Dec->text = text;
  const bool is_taken = info->state == InviteRewardGetState::Complete;
  CompleteObj->SetActive(is_taken);
  for (size_t i = 0; i < rewardIcons.size(); ++i) rewardIcons[i]->SetReward(info->id, i, false, is_taken);
  UpdateClaimButton(*rewardBtn, *BtnText, info->state);
}

void InviteFriendRewardSlot::OnClickGetReward() {
  // This reward doesn't belong to a single friend.
  if (rewardInfo) NetworkVeltrane::SendInviteFriendReward(/*friend_id=*/"", rewardInfo->id);
}
