// Messages about invited friends and the rewards for them.
#include "progression/invite_packets.h"

#include "account/invite_friend_info.h"
#include "account/user_info_manager.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "progression/invite_friend_ui.h"
#include "protocol/or_empty.h"
#include "protocol/progression_generated.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/reward_show.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

bool SendInviteSetFirend(const std::string& inviter_id) {
  return SendUnlessPending<C2S_User_InviteFriend_SetFriend>(inviter_id);
}
void SendInviteFriendReward(const std::string& friend_id, int invite_reward_id) {
  SendUnlessPendingFor<C2S_User_InviteFriend_GetReward>(/*key=*/invite_reward_id, friend_id, invite_reward_id);
}

// ---- messages from the server ----

void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot) {
  slot = {.id = slot.id,
      .userID = record.SUID(),
      .isGetReward = OrEmpty(record.StInviteRewardInfo()).ERewardState() == InviteRewardState::Complete,
      .NicName = record.SNickname(),
      .PreferCardID = record.NPreferCardID(),
      .Class = record.NClass(),
      .UAID = record.NUAID(),
      .ShardID = record.NShardID()};
}

void StoreInviteReward(const InviteRewardInfo& record) {
  const auto reward =
      std::make_shared<InviteFriendRewardInfo>(static_cast<InviteFriendRewardType>(record.ERewardType()),
          static_cast<InviteRewardGetState>(record.ERewardState()), record.NRewardID());
  switch (reward->type) {
    case InviteFriendRewardType::First: User().InviteFirstReward = reward; break;
    case InviteFriendRewardType::Daily: User().InviteDailyReward = reward; break;
    case InviteFriendRewardType::Additive: User().AddInviteReward = reward; break;
    case InviteFriendRewardType::PerClass:
      if (const auto known = First(User().InviteFriendRewardInfoList, &InviteFriendRewardInfo::id, reward->id))
        known->state = reward->state;
      break;
    default: break;
  }
}

namespace {

enum InviteResult {
  Registered = 0,
  HasInviter = 2,
  AccountTooOld = 3,
  NoSuchPlayer = 4,
  InviterHasNoFreeSlot = 5,
  OwnCode = 6
};

void RefreshInvitations() {
  if (UI().currentUI == CurrentUIType::InviteFriend && UI().inviteFriendUI) UI().inviteFriendUI->UpdateInviteFriend();
  RefreshDot(RedDotContentsType::InviteFriend);
  RefreshDot(RedDotContentsType::Hamburger);
}

void OnRecvInviteFriendUpdate(const S2C_User_InviteFriend_Update& notice) {
  const auto friends = notice.StInviteFriendInfoList();
  const auto& slots = User().InviteFriendInfoList;
  for (size_t i = 0; i < std::min(friends.size(), slots.size()); ++i) ReadFriend(*friends[i], *slots[i]);
  for (const InviteRewardInfo* reward : notice.StInviteRewardInfoList()) StoreInviteReward(*reward);
  User().InviteFriendUID = notice.SInviteUID();
  RefreshInvitations();
}

// Returns an empty text for unknown results.
std::string FailureText(int result) {
  switch (result) {
    case HasInviter: return TBL::Text("Popup_FailInvite_Info_AlreadyInvite");
    case AccountTooOld: return TBL::Text("Popup_FailInvite_Info_NewRegistered");
    case NoSuchPlayer: return TBL::Text("Popup_FailInvite_Info_NotExist");
    case InviterHasNoFreeSlot: return TBL::Text("Popup_FailInvite_Info_MaxCount");
    case OwnCode: return TBL::Text("Popup_FailInvite_Info_Self");
    default: return "";
  }
}

void OnRecvInviteFriendSetFriend(const S2C_User_InviteFriend_SetFriend& answer) {
  Network().EndRequest<C2S_User_InviteFriend_SetFriend>();
  const Ref<InviteFriendUI> page = UI().inviteFriendUI;
  const int result = answer.NResult();
  if (page && result == Registered) User().InviteFriendUID = page->SentCode;
  if (page) page->ShowInviter();

  std::string title, text;
  if (result == Registered) {
    title = TBL::Text("Popup_InviteSuccess_Title_Text");
    text = TBL::Text("Popup_InviteSuccess_Info_Text");
  } else {
    title = TBL::Text("Popup_FailInvite_Title_Text");
    text = FailureText(result);
    if (text.empty()) return;
  }
  const Action<> on_closed{page, [page, result] {
    if (result == NoSuchPlayer) page->InvitedFrinedRewardUICheck();
    page->UpdateInviteFriend();
  }};
  CommonPopup::ShowCommonPopup(title, text, TBL::Text("Button_Ok"), on_closed, POPUP_TYPE::Common);
}

void OnRecvInviteFriendGetReward(const S2C_User_InviteFriend_GetReward& answer) {
  Network().EndRequest<C2S_User_InviteFriend_GetReward>();
  if (answer.NResult() != 0) return;
  const InviteRewardInfo& claimed = OrEmpty(answer.StInviteRewardInfo());
  StoreInviteReward(claimed);
  if (claimed.ERewardType() == InviteRewardType::PerInvite)
    if (const auto slot = First(User().InviteFriendInfoList, &InviteFriendInfoData::id, claimed.NRewardID()))
      slot->isGetReward = claimed.ERewardState() == InviteRewardState::Complete;
  const Reward reward = AddRewardToAccount(answer);
  const Ref<InviteFriendUI> page = UI().inviteFriendUI;
  ShowReward(reward, {.icons = page ? page->IconsOf(claimed.NRewardID()) : List<Ref<ItemIcon>>()});
  RefreshInvitations();
}

}  // namespace

void PacketHandler::AddInviteHandlers() {
  AddAction(OnRecvInviteFriendUpdate, OnRecvInviteFriendSetFriend, OnRecvInviteFriendGetReward);
}

}  // namespace NetworkVeltrane
