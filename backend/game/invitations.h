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

// Sends the player's invitations, if the player is online.
void SendInvitations(GameServer& server, const Account& account, bool only_if_changed = false);

// Call when an account has changed. Updates the rewards of the player who has invited this one, and sends that player
// changes of class, name and picture.
void UpdateInviter(GameServer& server, const Account& account);

}  // namespace backend
