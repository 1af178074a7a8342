#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

// The type of a request. Screens need it for PassGate, so that players can't send the request again before the answer.
struct C2S_User_InviteFriend_SetFriend;

struct InviteFriendInfo;
struct InviteRewardInfo;

void SendInviteSetFirend(const std::string& friendID);
// `friendID` is empty unless the reward belongs to a single friend.
void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);

// Copies the server's data of an invited friend into a slot of the account.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot);
// Updates the state of a reward in the account. Ignores rewards for a single friend, which are in InviteFriendInfoData.
void ReadInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
