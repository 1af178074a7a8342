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
#include "protocol/rules.h"
#include "tables/mission_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum InviteResult { NoReward = 1, HasInviter = 2, NotNew = 3, NoSuchPlayer = 4, NoMoreFriends = 5, Oneself = 6 };

// Returns 0 if the player can name `inviter` as the inviter, or else the InviteResult that tells why not. `inviter` is
// null if the named player doesn't exist.
int CheckInviter(const Account& account, const Account* inviter, std::int64_t now) {
  if (!account.inviter.empty()) return HasInviter;
  if (now >= account.created_at + CodeEntryPeriod) return NotNew;
  if (!inviter) return NoSuchPlayer;
  if (inviter == &account) return Oneself;
  return inviter->invited.friends.size() >= TBL::FriendRewards().size() ? NoMoreFriends : 0;
}

// ---- the state of each type of reward ----
// It is None if the player has not earned the reward, Enable if the player can take it, and Complete if it was taken.

std::ptrdiff_t TimesTaken(const Account& account, int reward) {
  return std::ranges::count(account.invited.taken_rewards, reward);
}

InviteRewardState StateOfSingleReward(const Account& account, int reward, bool is_earned) {
  if (TimesTaken(account, reward) > 0) return InviteRewardState::Complete;
  return is_earned ? InviteRewardState::Enable : InviteRewardState::None;
}

InviteRewardState StateOfFirst(const Account& account, int reward) {
  return StateOfSingleReward(account, reward, !account.invited.friends.empty());
}

// There is one reward for the first friend, one for the second, and so on.
InviteRewardState StateOfPerInvite(const Account& account, int reward) {
  constexpr int RewardForFirstFriend = 201;  // the ids of the others follow this one
  const int required_friends = reward - RewardForFirstFriend + 1;
  return StateOfSingleReward(account, reward, std::ssize(account.invited.friends) >= required_friends);
}

// There is one reward for each of several classes that a friend can reach.
InviteRewardState StateOfPerClass(const Account& account, int reward) {
  constexpr std::pair<int, int> RequiredClasses[] = {{401, 3}, {402, 5}, {403, 7}, {404, 10}};  // by InviteRewardID
  const bool is_earned = std::ranges::any_of(RequiredClasses,
      [&](const auto& entry) { return entry.first == reward && entry.second <= account.invited.best_class; });
  return StateOfSingleReward(account, reward, is_earned);
}

// The player gets this reward again for every three friends. It is complete when the player can't invite enough further
// friends.
InviteRewardState StateOfAdditive(const Account& account, int reward) {
  constexpr int FriendsPerReward = 3;
  const std::ptrdiff_t times_taken = TimesTaken(account, reward);
  if (times_taken < std::ssize(account.invited.friends) / FriendsPerReward) return InviteRewardState::Enable;
  const std::ptrdiff_t max_times = std::ssize(TBL::FriendRewards()) / FriendsPerReward;
  return times_taken >= max_times ? InviteRewardState::Complete : InviteRewardState::None;
}

// The player gets this reward again for each day on which a friend has joined.
InviteRewardState StateOfDaily(const Account& account, std::int64_t now) {
  constexpr int FirstReward = 101;  // the reward of the type First, which the player must take before
  if (TimesTaken(account, FirstReward) == 0) return InviteRewardState::None;
  const std::int64_t last_rewarded_day = Day(account.invited.last_rewarded_join);
  if (Day(account.invited.last_join) > last_rewarded_day) return InviteRewardState::Enable;
  return last_rewarded_day == Day(now) ? InviteRewardState::Complete : InviteRewardState::None;
}

InviteRewardState StateOf(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward, std::int64_t now) {
  const int id = reward.InviteRewardID;
  switch (static_cast<InviteRewardType>(reward.InviteRewardType)) {
    case InviteRewardType::First: return StateOfFirst(account, id);
    case InviteRewardType::PerInvite: return StateOfPerInvite(account, id);
    case InviteRewardType::PerClass: return StateOfPerClass(account, id);
    case InviteRewardType::Additive: return StateOfAdditive(account, id);
    case InviteRewardType::Daily: return StateOfDaily(account, now);
    default: return InviteRewardState::None;
  }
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
      invitations.friends.push_back(Record<InviteFriendInfo>({.SUID = invited->uid,
          .SNickname = invited->nickname,
          .NPreferCardID = invited->favourite,
          .NClass = ShownClass(*invited),
          .StInviteRewardInfo = ToRecord(account, *rewards[i], now),
          .NUAID = invited->uaid}));
    else  // the friend's account was deleted
      invitations.friends.push_back(Record<InviteFriendInfo>(
          {.SUID = "-", .SNickname = "", .StInviteRewardInfo = ToRecord(account, *rewards[i], now)}));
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
    inviter->invited.last_join = server.Now();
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
      account.invited.last_rewarded_join = account.invited.last_join;
    else
      account.invited.taken_rewards.push_back(row->InviteRewardID);
    List<Item> items;
    for (size_t i = 0; i < row->RewardItemID.size(); ++i)
      items.push_back({row->RewardItemID[i], row->RewardItemAmount[i]});
    const Reward reward = Give(account, items, now);
    session.Send<S2C_User_InviteFriend_GetReward>({.StInviteRewardInfo = ToRecord(account, *row, now),
        .StChangedItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus),
        .StPostGetCardPackInfoList = ToRecords(reward.packs)});
    SendTicketsIfRewarded(session, account, reward);
    SendInvitations(server, account);  // a taken reward may make another one available
  });
}

}  // namespace backend
