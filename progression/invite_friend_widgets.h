#pragma once
#include "ui/item_icon.h"

struct InviteFriendInfoData;
struct InviteFriendRewardInfo;
enum class InviteRewardGetState;

// An item of a reward, and how far that is.
class InviteFriendRewardIcon : public ItemIcon {
 public:
  Ref<SceneObject> ReciveOn, ReciveComplete;  // it can be taken, and was taken

  // One item of the row; beyond its last one there is no icon.
  void SetReward(int inviteRewardID, size_t item, bool ready, bool taken);
};

// A place for a friend, with what that friend brings.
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

// What a friend's class brings.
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

// A button that takes a reward which can be taken, and says so.
void ShowClaim(Button& button, Label& text, InviteRewardGetState state);
