#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

struct C2S_User_InviteFriend_SetFriend;  // callers pass this type to Network().PassGate
struct InviteFriendInfo;
struct InviteRewardInfo;

void SendInviteSetFirend(const std::string& friendID);
void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);

// Copies an invited friend into a slot of the account, and whether the reward for this friend was taken.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot);
// Copies the state of any other reward for invitations into the account.
void ReadInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
