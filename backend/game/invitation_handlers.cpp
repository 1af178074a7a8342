// Invited friends, and the rewards for inviting them.
#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/invitations.h"
#include "backend/game/rewards.h"
#include "protocol/enums.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum InviteResult { NotReady = 1, HasInviter = 2, NotNew = 3, NoSuchPlayer = 4, NoMoreFriends = 5, Oneself = 6 };
constexpr std::int64_t MaxAgeOfAccount = 7 * DaySeconds;  // of players who can still name their inviter
constexpr int FirstReward = 101;                          // row of INVITEFRIENDREWARDDATA

InviteRewardState StateOf(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward, std::int64_t now) {
  using enum InviteRewardState;
  constexpr int FirstFriend = 201, FirstClass = 401, FriendsTogether = 3;
  constexpr int Classes[] = {3, 5, 7, 10};
  const auto times_taken = [&](int id) { return std::ranges::count(account.invited.rewards, id); };
  const int friends = static_cast<int>(account.invited.friends.size()), id = reward.InviteRewardID;
  const auto once = [&](bool earned) { return times_taken(id) ? Complete : earned ? Enable : None; };
  switch (static_cast<InviteRewardType>(reward.InviteRewardType)) {
    case InviteRewardType::First: return once(friends > 0);
    case InviteRewardType::PerInvite: return once(id - FirstFriend < friends);
    case InviteRewardType::PerClass: return once(account.invited.best_class >= Classes[id - FirstClass]);
    case InviteRewardType::Additive:
      return times_taken(id) < friends / FriendsTogether ? Enable : times_taken(id) ? Complete : None;
    case InviteRewardType::Daily:  // offered once the reward for the first friend was taken, in its place
      if (!times_taken(FirstReward)) return None;
      if (Day(account.invited.joined) > Day(account.invited.rewarded_joining)) return Enable;
      return Day(account.invited.rewarded_joining) == Day(now) ? Complete : None;
    default: return None;
  }
}

Record<InviteRewardInfo> ToRecord(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward, std::int64_t now) {
  return Record<InviteRewardInfo>(
      reward.InviteRewardID, static_cast<InviteRewardType>(reward.InviteRewardType), StateOf(account, reward, now));
}

}  // namespace

Invitations InvitationsOf(const Account& account, const AccountStore& accounts, std::int64_t now) {
  Invitations all;
  for (const auto& row : TBL::INVITEFRIENDREWARDDATA_TABLE::RowsRef())
    if (static_cast<InviteRewardType>(row->InviteRewardType) != InviteRewardType::PerInvite)
      all.rewards.push_back(ToRecord(account, *row, now));
  const auto slots = TBL::FriendRewards();
  for (size_t i = 0; i < std::min(slots.size(), account.invited.friends.size()); ++i) {
    const auto invited = accounts.Find(account.invited.friends[i]);
    if (invited)
      all.friends.emplace_back(invited->uid, invited->nickname, invited->favourite, invited->player_class,
          ToRecord(account, *slots[i], now), invited->uaid, 0);
    else  // the friend's account was deleted
      all.friends.emplace_back("-", "", 0, 0, ToRecord(account, *slots[i], now), 0, 0);
  }
  return all;
}

void SendInvitations(GameServer& server, const Account& account, bool only_if_changed) {
  Session* const session = server.SessionOf(account);
  if (!session || !session->loaded) return;
  const Invitations all = InvitationsOf(account, server.accounts, server.Now());
  const Packet message = Build<S2C_User_InviteFriend_Update>(account.inviter, all.rewards, all.friends);
  const Packet last = std::exchange(session->last_invitations, message);
  if (!only_if_changed || !std::ranges::equal(last.Body(), message.Body())) session->connection.Send(message);
}

void UpdateInviter(GameServer& server, const Account& account) {
  const auto inviter = account.inviter.empty() ? nullptr : server.accounts.FindByUid(account.inviter);
  if (!inviter) return;
  if (inviter->invited.best_class < account.player_class) {
    server.accounts.BeginChange(*inviter);
    inviter->invited.best_class = account.player_class;
  }
  SendInvitations(server, *inviter, true);
}

void AddInvitationHandlers(GameServer& server) {
  server.On<C2S_User_InviteFriend_SetFriend>(
      [&server](Session& session, Account& account, const C2S_User_InviteFriend_SetFriend& request) {
    const auto inviter = server.accounts.FindByUid(request.SFriendUID());
    const int result = !account.inviter.empty()                                         ? HasInviter
                       : server.Now() >= account.created + MaxAgeOfAccount              ? NotNew
                       : !inviter                                                       ? NoSuchPlayer
                       : inviter.get() == &account                                      ? Oneself
                       : inviter->invited.friends.size() >= TBL::FriendRewards().size() ? NoMoreFriends
                                                                                        : 0;
    session.Send<S2C_User_InviteFriend_SetFriend>(result);
    if (result != 0) return;
    server.accounts.BeginChange(*inviter);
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
      session.Refuse<S2C_User_InviteFriend_GetReward>(NotReady);
      return;
    }
    if (static_cast<InviteRewardType>(row->InviteRewardType) == InviteRewardType::Daily)
      account.invited.rewarded_joining = account.invited.joined;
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
