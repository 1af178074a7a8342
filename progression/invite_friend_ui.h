#pragma once
#include "engine/widgets.h"
#include "ui/page_ui.h"

class InviteFriendRewardIcon;
class InviteFriendRewardSlot;
class InviteFriendSlot;
class ItemIcon;
struct InviteFriendRewardInfo;

// The friends whom the player invited, with the rewards for them. New players can also enter their inviter's code.
class InviteFriendUI : public PageUI {
 public:
  List<Ref<Toggle>> toggle;  // tabs: the player's invitations, and the inviter's code
  Ref<InviteFriendRewardIcon> BonusReward, Reward_1, Reward_2;
  Ref<Button> AdditiveRewardBtn, InvitedFriendBtn;
  Ref<Label> AdditiveRewardBtnText, FriendUID, timeText;
  Ref<TextInput> InviteNumberField;
  Ref<SceneObject> InvitedFriendCompleteObj;
  List<Ref<InviteFriendSlot>> inviteFriendSlots;
  List<Ref<InviteFriendRewardSlot>> inviteFriendRewardSlots;
  Shared<InviteFriendRewardInfo> BonusRewardInfo;  // the daily reward, or the one for the first friend
  std::string SentCode;                            // the inviter's code in the last request

  void SetInviteFriend();
  void InvitedFrinedRewardUICheck();
  void UpdateInviteFriend();
  void FriendInputChecker();
  void ShowInviter();
  List<Ref<ItemIcon>> IconsOf(int inviteRewardID) const;

  void OnClickInvite() { SendAOS_ShareSNSInviteFriend(); }
  void SendAOS_ShareSNSInviteFriend();
  void SetInvitedFriend();
  void OnClickRewardBonus();
  void OnClickRewardAddtive();
  void OnClickClose() { OnClickClose(nullptr); }
  void OnClickClose(Action<> CallBack) override;

  void OnCreated() override;

 private:
  void ShowTab(size_t tab);
};
