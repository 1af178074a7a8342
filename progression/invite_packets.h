#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

// A request that must not be sent again before the server has answered it. So call Network().TryCloseGate with this
// type before sending it, and send it only if the result is true.
struct C2S_User_InviteFriend_SetFriend;

struct InviteFriendInfo;
struct InviteRewardInfo;

// Tells the server who invited this player.
void SendInviteSetFirend(const std::string& inviter_id);
// Claims a reward for inviting friends. `friendID` is empty unless the reward belongs to a single friend.
void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);

// Copies the server's data of an invited friend into `slot`, one of User().InviteFriendInfoList.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot);
// Updates the state of a reward in the account. Ignores rewards for a single friend, which are in InviteFriendInfoData.
void StoreInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
