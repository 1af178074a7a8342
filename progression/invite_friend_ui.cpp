#include "progression/invite_friend_ui.h"

#include "account/apps_flyer_manager.h"
#include "account/invite_friend_info.h"
#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "engine/format.h"
#include "engine/services.h"
#include "engine/unicode.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/invite_friend_widgets.h"
#include "progression/invite_packets.h"
#include "protocol/progression_generated.h"
#include "protocol/rules.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/text_fields.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::C2S_User_InviteFriend_SetFriend;

COMPONENT(InviteFriendUI, PageUI) {
  FIELDS(toggle, BonusReward, Reward_1, Reward_2, AdditiveRewardBtn, AdditiveRewardBtnText, InviteNumberField,
      InvitedFriendCompleteObj, FriendUID, InvitedFriendBtn, inviteFriendSlots, inviteFriendRewardSlots, timeText)
  CALLS(OnClickInvite, SetInvitedFriend, OnClickRewardBonus, OnClickRewardAddtive, FriendInputChecker)
}

enum Tab { Invitations, Inviter };

void InviteFriendUI::OnCreated() {
  // Converts each typed letter to upper case. Leaves out blanks, which are easily copied together with a code.
  InviteNumberField->validator = [](const std::string&, size_t, char32_t typed) -> char32_t {
    if (engine::IsBlank(typed)) return 0;
    return typed >= 'a' && typed <= 'z' ? typed - 'a' + 'A' : typed;
  };
  Network().AllRequestsEnded.Add({this, [this] { FriendInputChecker(); }});
}

void InviteFriendUI::SetInviteFriend() {
  ShowTab(Invitations);
  InvitedFrinedRewardUICheck();
  UpdateInviteFriend();
}

void InviteFriendUI::ShowTab(size_t tab) {
  if (toggle[tab]->group) toggle[tab]->group->SetAllOff();
  toggle[tab]->Set(true);
}

// ---- the inviter ----

// New players have a week to enter the code of the friend who invited them. After that, the tab for this code stays
// visible only if the player has entered a code.
void InviteFriendUI::InvitedFrinedRewardUICheck() {
  const DateTime end = User().UserCreateTime.AddSeconds(CodeEntryPeriod);
  const bool is_tab_visible = end > Network().ServerClock() || !User().InviteFriendUID.empty();
  toggle[Inviter]->SetObjectActive(is_tab_visible);
  timeText->SetObjectActive(is_tab_visible);
  if (!is_tab_visible && !toggle[Invitations]->on()) {
    ShowTab(Invitations);
    return;  // the rest of this function only updates the tab that is hidden now
  }
  const DateTime local_end = SystemDef::ToDeviceTime(end);
  timeText->text = engine::Format(TBL::Text("Invite_Tab_EnterEndDate_Text"), local_end.Year(), local_end.Month(),
      local_end.Day(), local_end.Hour(), local_end.Minute());
  ShowInviter();
}

void InviteFriendUI::ShowInviter() {
  const std::string& inviter = User().InviteFriendUID;
  FriendUID->text = inviter;
  InvitedFriendCompleteObj->SetActive(!inviter.empty());
  InviteNumberField->SetObjectActive(inviter.empty());
  FriendInputChecker();
}

// Enables the button that sends the entered code, or disables it while no code can be sent.
void InviteFriendUI::FriendInputChecker() {
  InvitedFriendBtn->interactable = User().InviteFriendUID.empty() && !InviteNumberField->text().empty() &&
                                   Network().CanBeginRequest<C2S_User_InviteFriend_SetFriend>();
}

void InviteFriendUI::SetInvitedFriend() {
  const std::string& code = InviteNumberField->text();
  if (!NetworkVeltrane::SendInviteSetFirend(code)) return;
  SentCode = code;
  FriendInputChecker();
}

// ---- the player's invitations ----

void InviteFriendUI::UpdateInviteFriend() {
  for (size_t i = 0; i < std::min(inviteFriendSlots.size(), User().InviteFriendInfoList.size()); ++i)
    inviteFriendSlots[i]->SetInviteFriendSlot(User().InviteFriendInfoList[i]);
  for (size_t i = 0; i < std::min(inviteFriendRewardSlots.size(), User().InviteFriendRewardInfoList.size()); ++i)
    inviteFriendRewardSlots[i]->SetInviteFriendRewardSlot(User().InviteFriendRewardInfoList[i]);

  using enum InviteRewardGetState;
  const auto& daily = User().InviteDailyReward;
  BonusRewardInfo = daily && daily->state != None ? daily : User().InviteFirstReward;
  const InviteFriendRewardInfo bonus = BonusRewardInfo ? *BonusRewardInfo : InviteFriendRewardInfo();
  BonusReward->SetReward(bonus.id, 0, bonus.state == Enable, bonus.state == Complete);
  const InviteFriendRewardInfo additive = User().AddInviteReward ? *User().AddInviteReward : InviteFriendRewardInfo();
  Reward_1->SetReward(additive.id, 0, false, additive.state == Complete);
  Reward_2->SetReward(additive.id, 1, false, additive.state == Complete);
  UpdateClaimButton(*AdditiveRewardBtn, *AdditiveRewardBtnText, additive.state);
  ShowInviter();
}

List<Ref<ItemIcon>> InviteFriendUI::IconsOf(int invite_reward_id) const {
  if (BonusRewardInfo && BonusRewardInfo->id == invite_reward_id) return {BonusReward};
  if (const auto& additive = User().AddInviteReward; additive && additive->id == invite_reward_id)
    return {Reward_1, Reward_2};
  for (const auto& slot : inviteFriendSlots)
    if (slot->FriendInfoData && slot->FriendInfoData->id == invite_reward_id) return {slot->reward};
  for (const auto& slot : inviteFriendRewardSlots)
    if (slot->rewardInfo && slot->rewardInfo->id == invite_reward_id)
      return {slot->rewardIcons.begin(), slot->rewardIcons.end()};
  return {};
}

void InviteFriendUI::OnClickRewardBonus() {
  if (BonusRewardInfo) NetworkVeltrane::SendInviteFriendReward(/*friend_id=*/"", BonusRewardInfo->id);
}

void InviteFriendUI::OnClickRewardAddtive() {
  if (const auto additive = User().AddInviteReward)
    NetworkVeltrane::SendInviteFriendReward(/*friend_id=*/"", additive->id);
}

void InviteFriendUI::SendAOS_ShareSNSInviteFriend() {
  const std::string message =
      engine::Format(TBL::Text("Invite_Message_Info_Text"), User().UserUID, AppsFlyerManager::Instance().InstallLink);
  const std::string title = TBL::Text("Invite_Message_Title_Text");
  if (engine::Services::ShareSheet().Share(title, message, "Share Via")) return;
  ClipboardExtension::CopyToClipboard(message);
  Popups().ShowTicker(TBL::Text("Invite_Message_Copied"));
}

void InviteFriendUI::OnClickClose(Action<> callback) {
  const Action<> while_covered{this, [] {
    RefreshDot(RedDotContentsType::InviteFriend);
    RefreshDot(RedDotContentsType::Hamburger);
  }};
  LeaveForLobby(Transition::BehindPicture, while_covered, callback);
}
