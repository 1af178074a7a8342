#pragma once
#include <string>

struct InviteFriendInfoData;

namespace NetworkVeltrane {

struct C2S_User_InviteFriend_SetFriend;  // for screens, which check its gate
struct InviteFriendInfo;
struct InviteRewardInfo;

void SendInviteSetFirend(const std::string& friendID);
void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);

// Copy the server's records into the account, at login and after updates. ReadFriend covers a friend's slot and its
// reward, ReadInviteReward all other rewards.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& slot);
void ReadInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
