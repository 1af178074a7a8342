#pragma once
#include "ui/item_icon.h"

struct InviteFriendInfoData;
struct InviteFriendRewardInfo;
enum class InviteRewardGetState;

// One item of a reward, with marks for "can be taken" and "taken".
class InviteFriendRewardIcon : public ItemIcon {
 public:
  Ref<SceneObject> ReciveOn, ReciveComplete;

  // Shows the item with this index in the reward's row; hides the icon if there is none.
  void SetReward(int inviteRewardID, size_t item, bool ready, bool taken);
};

// A slot for one invited friend, with the reward for that friend.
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

// The rewards that the player gets once an invited friend has reached a certain class.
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

// Enables the button if the reward can be taken, and sets its text.
void ShowClaim(Button& button, Label& text, InviteRewardGetState state);
