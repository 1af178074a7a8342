#pragma once
#include "backend/game/records.h"

namespace backend {

class AccountStore;

struct Invitations {
  std::vector<Record<NetworkVeltrane::InviteRewardInfo>> rewards;
  std::vector<Record<NetworkVeltrane::InviteFriendInfo>> friends;
};
Invitations InvitationsOf(const Account& account, const AccountStore& accounts);

}  // namespace backend
