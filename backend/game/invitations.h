#pragma once
#include "backend/game/records.h"

namespace NetworkVeltrane {
struct InviteFriendInfo;
struct InviteRewardInfo;
}  // namespace NetworkVeltrane

namespace backend {

class AccountStore;
class GameServer;

// A player's invited friends, and the rewards for inviting them, ready to be put into a message to the client.
struct Invitations {
  std::vector<Record<NetworkVeltrane::InviteRewardInfo>> rewards;
  std::vector<Record<NetworkVeltrane::InviteFriendInfo>> friends;
};
Invitations InvitationsOf(const Account& account, const AccountStore& accounts, std::int64_t now);

// Sends the account's invitations to its player, if the player is online. With `only_if_changed`, sends nothing if the
// last such message was the same.
void SendInvitations(GameServer& server, const Account& account, bool only_if_changed = false);

// Call this when an account has changed. If its player was invited to the game by another player, this updates the
// inviter's list of invited players, and the inviter's rewards for the classes that the invited players have reached.
void UpdateInviter(GameServer& server, const Account& account);

}  // namespace backend
