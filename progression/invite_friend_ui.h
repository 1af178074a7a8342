#pragma once
#include "engine/widgets.h"
#include "ui/page_ui.h"

class InviteFriendRewardIcon;
class InviteFriendRewardSlot;
class InviteFriendSlot;
class ItemIcon;
struct InviteFriendRewardInfo;

// Shows the friends whom the player has invited, and the rewards for them. New players can also enter the code of the
// friend who invited them.
class InviteFriendUI : public PageUI {
 public:
  List<Ref<Toggle>> toggle;  // the two tabs: invited friends, and the code of the friend who invited the player
  Ref<InviteFriendRewardIcon> BonusReward;
  Ref<InviteFriendRewardIcon> Reward_1, Reward_2;  // the two items that the player gets for every three invited friends
  Ref<Button> AdditiveRewardBtn, InvitedFriendBtn;
  Ref<Label> AdditiveRewardBtnText, FriendUID, timeText;
  Ref<TextInput> InviteNumberField;
  Ref<SceneObject> InvitedFriendCompleteObj;
  List<Ref<InviteFriendSlot>> inviteFriendSlots;
  List<Ref<InviteFriendRewardSlot>> inviteFriendRewardSlots;
  // The reward for the first invited friend, and later the daily reward for inviting another friend.
  Shared<InviteFriendRewardInfo> BonusRewardInfo;
  std::string SentCode;  // the code that SetInvitedFriend last sent to the server

  void SetInviteFriend();
  void InvitedFrinedRewardUICheck();
  void UpdateInviteFriend();
  void FriendInputChecker();
  void ShowInviter();
  List<Ref<ItemIcon>> IconsOf(int invite_reward_id) const;

  void OnClickInvite() { SendAOS_ShareSNSInviteFriend(); }
  void SendAOS_ShareSNSInviteFriend();
  void SetInvitedFriend();
  void OnClickRewardBonus();
  void OnClickRewardAddtive();
  void OnClickClose() { OnClickClose(nullptr); }
  void OnClickClose(Action<> callback) override;

  void OnCreated() override;

 private:
  void ShowTab(size_t tab);
};
