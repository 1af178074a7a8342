#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

struct C2S_User_InviteFriend_SetFriend;  // screens ask for its gate
struct InviteFriendInfo;
struct InviteRewardInfo;

void SendInviteSetFirend(const std::string& friendID);
void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);

// What the server tells of a place for a friend and of other rewards, at the login and later. The reward for a single
// friend comes with the place.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& place);
void ReadInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
