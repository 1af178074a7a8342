#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

struct C2S_User_InviteFriend_SetFriend;  // for Network().CanBeginRequest<Type>()
struct InviteFriendInfo;
struct InviteRewardInfo;

// Tells the server who invited this player. Returns false while the previous request is unanswered.
bool SendInviteSetFirend(const std::string& inviter_id);
// Claims a reward for inviting friends. `friend_id` is empty unless the reward belongs to a single friend.
void SendInviteFriendReward(const std::string& friend_id, int invite_reward_id);

// Copies the server's data of an invited friend into `slot`, one of User().InviteFriendInfoList.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot);
// Updates the state of an invitation reward in the account. Ignores rewards that belong to a single friend, since
// ReadFriend copies their state.
void StoreInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
