#pragma once
#include "ui/item_icon.h"

struct InviteFriendInfoData;
struct InviteFriendRewardInfo;
enum class InviteRewardGetState;

// The icon of one item of a reward.
class InviteFriendRewardIcon : public ItemIcon {
 public:
  Ref<SceneObject> ReciveOn;        // the button with which the player claims the reward
  Ref<SceneObject> ReciveComplete;  // shown after the reward was taken

  // A reward can have several items; `item_index` selects one. The icon is hidden if the reward has no such item.
  void SetReward(int invite_reward_id, size_t item_index, bool shows_claim_button, bool is_taken);
};

// A slot for one invited friend, with the player's reward for that invitation.
class InviteFriendSlot : public Component {
 public:
  Ref<SceneObject> Empty, Friend;
  Ref<Label> EmptyText, UserNickName, GuildName;
  Ref<InviteFriendRewardIcon> reward;
  Ref<Picture> CharacterImage, CharacterBG, RankingFrame;
  Shared<InviteFriendInfoData> FriendInfoData;

  void SetInviteFriendSlot(Shared<InviteFriendInfoData> info);
  void OnClickReward();
  void OnClickFriendProfile();
};

// Shows the reward that the player gets when an invited friend reaches a certain class. Players reach a higher class by
// collecting trophies.
class InviteFriendRewardSlot : public Component {
 public:
  Ref<SceneObject> CompleteObj;
  List<Ref<InviteFriendRewardIcon>> rewardIcons;
  Ref<Button> rewardBtn;
  Ref<Label> Dec, BtnText;
  Shared<InviteFriendRewardInfo> rewardInfo;

  void SetInviteFriendRewardSlot(Shared<InviteFriendRewardInfo> info);
  void OnClickGetReward();
};

// Sets the button's text, and enables the button if the reward can be taken.
void UpdateClaimButton(Button& button, Label& text, InviteRewardGetState state);
