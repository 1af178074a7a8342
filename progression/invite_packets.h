#pragma once

struct InviteFriendInfoData;

namespace NetworkVeltrane {

struct InviteFriendInfo;
struct InviteRewardInfo;

// What the server tells of a place for a friend and of other rewards, at the login and later. The reward for a single
// friend comes with the place.
void ReadFriend(const InviteFriendInfo& record, InviteFriendInfoData& place);
void ReadInviteReward(const InviteRewardInfo& record);

}  // namespace NetworkVeltrane
