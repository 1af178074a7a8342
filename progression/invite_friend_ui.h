#pragma once
#include "engine/widgets.h"
#include "ui/page_ui.h"

class InviteFriendRewardIcon;
class InviteFriendRewardSlot;
class InviteFriendSlot;
class ItemIcon;
struct InviteFriendRewardInfo;

// The friends whom the player invited, what they bring, and, for who is new, whose invitation it was.
class InviteFriendUI : public PageUI {
 public:
  List<Ref<Toggle>> toggle;  // to the invitations, and to the code of who invited the player
  Ref<InviteFriendRewardIcon> BonusReward, Reward_1, Reward_2;
  Ref<Button> AdditiveRewardBtn, InvitedFriendBtn;
  Ref<Label> AdditiveRewardBtnText, FriendUID, timeText;
  Ref<TextInput> InviteNumberField;
  Ref<SceneObject> InvitedFriendCompleteObj;
  List<Ref<InviteFriendSlot>> inviteFriendSlots;
  List<Ref<InviteFriendRewardSlot>> inviteFriendRewardSlots;
  Shared<InviteFriendRewardInfo> BonusRewardInfo;  // of the day, or else of the first friend
  std::string SentCode;                            // about which the server was asked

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
