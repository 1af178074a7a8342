// Invited friends, and the rewards for inviting them.
#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/invitations.h"
#include "backend/game/rankings.h"
#include "backend/game/rewards.h"
#include "protocol/enums.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum InviteResult { NoReward = 1, HasInviter = 2, NotNew = 3, NoSuchPlayer = 4, NoMoreFriends = 5, Oneself = 6 };
constexpr std::int64_t MaxAccountAge = 7 * DaySeconds;  // older accounts can't name an inviter any more
constexpr int FirstFriendReward = 101;                  // id in INVITEFRIENDREWARDDATA

InviteRewardState StateOf(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward, std::int64_t now) {
  using enum InviteRewardState;
  // The rewards of the type PerInvite have the ids 201, 202 and so on, those of the type PerClass 401, 402 and so on.
  constexpr int FirstPerInvite = 201, FirstPerClass = 401;
  constexpr int Classes[] = {3, 5, 7, 10};  // the class that a friend must reach for each reward of the type PerClass
  constexpr int FriendsPerAdditive = 3;  // the reward of the type Additive can be taken again for every three friends
  const auto times_taken = [&](int id) { return std::ranges::count(account.invited.rewards, id); };
  const int friend_count = static_cast<int>(account.invited.friends.size()), id = reward.InviteRewardID;
  const auto state_if = [&](bool is_earned) {
    if (times_taken(id)) return Complete;
    return is_earned ? Enable : None;
  };
  switch (static_cast<InviteRewardType>(reward.InviteRewardType)) {
    case InviteRewardType::First: return state_if(friend_count > 0);
    case InviteRewardType::PerInvite: return state_if(id - FirstPerInvite < friend_count);
    case InviteRewardType::PerClass: return state_if(account.invited.best_class >= Classes[id - FirstPerClass]);
    case InviteRewardType::Additive:
      if (times_taken(id) < friend_count / FriendsPerAdditive) return Enable;
      return times_taken(id) ? Complete : None;
    case InviteRewardType::Daily:
      // Not available before the player has taken the reward for the first friend. After that, the player can take the
      // daily reward whenever a friend has joined on a later day than `last_rewarded_join`.
      if (!times_taken(FirstFriendReward)) return None;
      if (Day(account.invited.joined) > Day(account.invited.last_rewarded_join)) return Enable;
      return Day(account.invited.last_rewarded_join) == Day(now) ? Complete : None;
    default: return None;
  }
}

// Returns 0 if the player can name `inviter` as the inviter, or else the InviteResult that tells why not. `inviter` is
// null if the named player doesn't exist.
int CheckInviter(const Account& account, const Account* inviter, std::int64_t now) {
  if (!account.inviter.empty()) return HasInviter;
  if (now >= account.created + MaxAccountAge) return NotNew;
  if (!inviter) return NoSuchPlayer;
  if (inviter == &account) return Oneself;
  return inviter->invited.friends.size() >= TBL::FriendRewards().size() ? NoMoreFriends : 0;
}

Record<InviteRewardInfo> ToRecord(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward, std::int64_t now) {
  return Record<InviteRewardInfo>(
      reward.InviteRewardID, static_cast<InviteRewardType>(reward.InviteRewardType), StateOf(account, reward, now));
}

}  // namespace

Invitations InvitationsOf(const Account& account, const AccountStore& accounts, std::int64_t now) {
  Invitations invitations;
  for (const auto& row : TBL::INVITEFRIENDREWARDDATA_TABLE::RowsRef())
    if (static_cast<InviteRewardType>(row->InviteRewardType) != InviteRewardType::PerInvite)
      invitations.rewards.push_back(ToRecord(account, *row, now));
  const auto rewards = TBL::FriendRewards();  // for the first friend, the second friend and so on
  for (size_t i = 0; i < std::min(rewards.size(), account.invited.friends.size()); ++i) {
    const auto invited = accounts.Find(account.invited.friends[i]);
    if (invited)
      invitations.friends.emplace_back(invited->uid, invited->nickname, invited->favourite, ShownClass(*invited),
          ToRecord(account, *rewards[i], now), invited->uaid, 0);
    else  // the friend's account was deleted
      invitations.friends.emplace_back("-", "", 0, 0, ToRecord(account, *rewards[i], now), 0, 0);
  }
  return invitations;
}

void SendInvitations(GameServer& server, const Account& account, bool only_if_changed) {
  Session* const session = server.SessionOf(account);
  if (!session || !session->has_received_account) return;
  const Invitations invitations = InvitationsOf(account, server.accounts, server.Now());
  const Packet message = Build<S2C_User_InviteFriend_Update>(account.inviter, invitations.rewards, invitations.friends);
  const Packet last_message = std::exchange(session->last_invitations, message);
  if (!only_if_changed || !std::ranges::equal(last_message.Body(), message.Body())) session->connection.Send(message);
}

void UpdateInviter(GameServer& server, const Account& account) {
  const auto inviter = account.inviter.empty() ? nullptr : server.accounts.FindByUid(account.inviter);
  if (!inviter) return;
  if (inviter->invited.best_class < account.player_class) {
    server.accounts.BeginChange(*inviter);
    inviter->invited.best_class = account.player_class;
  }
  SendInvitations(server, *inviter, /*only_if_changed=*/true);
}

void AddInvitationHandlers(GameServer& server) {
  server.On<C2S_User_InviteFriend_SetFriend>(
      [&server](Session& session, Account& account, const C2S_User_InviteFriend_SetFriend& request) {
    const auto inviter = server.accounts.FindByUid(request.SFriendUID());
    const int result = CheckInviter(account, inviter.get(), server.Now());
    session.Send<S2C_User_InviteFriend_SetFriend>(result);
    if (result != 0) return;
    server.accounts.BeginChange(*inviter);  // GameServer::On has already called BeginChange for `account`
    account.inviter = inviter->uid;
    inviter->invited.friends.push_back(account.uaid);
    inviter->invited.joined = server.Now();
    SendInvitations(server, *inviter);
  });

  server.On<C2S_User_InviteFriend_GetReward>(
      [&server](Session& session, Account& account, const C2S_User_InviteFriend_GetReward& request) {
    const std::int64_t now = server.Now();
    const auto row = TBL::INVITEFRIENDREWARDDATA_TABLE::FindById(request.NInviteRewardID());
    if (!row || StateOf(account, *row, now) != InviteRewardState::Enable) {
      session.Refuse<S2C_User_InviteFriend_GetReward>(NoReward);
      return;
    }
    if (static_cast<InviteRewardType>(row->InviteRewardType) == InviteRewardType::Daily)
      account.invited.last_rewarded_join = account.invited.joined;
    else
      account.invited.rewards.push_back(row->InviteRewardID);
    List<Item> items;
    for (size_t i = 0; i < row->RewardItemID.size(); ++i)
      items.push_back({row->RewardItemID[i], row->RewardItemAmount[i]});
    const Reward reward = Give(account, items, now);
    session.Send<S2C_User_InviteFriend_GetReward>(0, ToRecord(account, *row, now), ToRecords(reward.items),
        ToRecords(reward.cards), ToRecords(reward.surplus), ToRecords(reward.packs));
    SendTicketsIfRewarded(session, account, reward);
    SendInvitations(server, account);  // a taken reward may make another one available
  });
}

}  // namespace backend
