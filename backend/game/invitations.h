#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct InviteFriendInfo;
struct InviteRewardInfo;
}  // namespace NetworkVeltrane

namespace backend {

class AccountStore;
class GameServer;

struct Invitations {
  std::vector<Record<NetworkVeltrane::InviteRewardInfo>> rewards;
  std::vector<Record<NetworkVeltrane::InviteFriendInfo>> friends;
};
Invitations InvitationsOf(const Account& account, const AccountStore& accounts, std::int64_t now);

void TellInvitations(GameServer& server, const Account& account, bool only_news = false);

// Tells the player who invited this one about changes of class, name or picture.
void FollowFriend(GameServer& server, const Account& account);

}  // namespace backend
