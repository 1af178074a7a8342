// Friends who were invited, and what the one who invited them gets.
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
constexpr std::int64_t NewFor = 7 * DaySeconds;

InviteRewardState StateOf(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward) {
  if (std::ranges::count(account.invite_rewards, reward.InviteRewardID)) return InviteRewardState::Complete;
  const size_t slots = TBL::FriendRewards().size();
  bool ready = false;
  switch (static_cast<InviteRewardType>(reward.InviteRewardType)) {
    case InviteRewardType::First: ready = !account.friends.empty(); break;
    case InviteRewardType::PerInvite:
      ready = reward.InviteRewardID <= 200 + static_cast<int>(account.friends.size());
      break;
    case InviteRewardType::Additive: ready = account.friends.size() >= slots; break;
    default: break;  // those of each day, and for friends' classes, come with battles
  }
  return ready ? InviteRewardState::Enable : InviteRewardState::None;
}

Record<InviteRewardInfo> ToRecord(const Account& account, const TBL::INVITEFRIENDREWARDDATA& reward) {
  return Record<InviteRewardInfo>(
      reward.InviteRewardID, static_cast<InviteRewardType>(reward.InviteRewardType), StateOf(account, reward));
}

}  // namespace

Invitations InvitationsOf(const Account& account, const AccountStore& accounts) {
  Invitations all;
  for (const auto& row : TBL::INVITEFRIENDREWARDDATA_TABLE::RowsRef())
    if (static_cast<InviteRewardType>(row->InviteRewardType) != InviteRewardType::PerInvite)
      all.rewards.push_back(ToRecord(account, *row));
  const auto slots = TBL::FriendRewards();
  for (size_t i = 0; i < std::min(slots.size(), account.friends.size()); ++i) {
    const auto invited = accounts.Find(account.friends[i]);
    if (invited)
      all.friends.emplace_back(invited->uid, invited->nickname, invited->favourite, invited->player_class,
          ToRecord(account, *slots[i]), invited->uaid, 0);
    else  // the friend's account was deleted
      all.friends.emplace_back("-", "", 0, 0, ToRecord(account, *slots[i]), 0, 0);
  }
  return all;
}

void AddInvitationHandlers(GameServer& server) {
  const auto update = [&server](Session& session, const Account& account) {
    const Invitations all = InvitationsOf(account, server.accounts);
    session.Send<S2C_User_InviteFriend_Update>(account.inviter, all.rewards, all.friends);
  };

  server.On<C2S_User_InviteFriend_SetFriend>(
      [&server, update](Session& session, Account& account, const C2S_User_InviteFriend_SetFriend& request) {
    const auto inviter = server.accounts.FindByUid(request.SFriendUID());
    const int result = !account.inviter.empty()                                 ? HasInviter
                       : server.Now() >= account.created + NewFor               ? NotNew
                       : !inviter                                               ? NoSuchPlayer
                       : inviter.get() == &account                              ? Oneself
                       : inviter->friends.size() >= TBL::FriendRewards().size() ? NoMoreFriends
                                                                                : 0;
    if (result == 0) {
      account.inviter = inviter->uid;
      inviter->friends.push_back(account.uaid);
      if (Session* const other = server.SessionOf(*inviter)) update(*other, *inviter);
    }
    session.Send<S2C_User_InviteFriend_SetFriend>(result);
  });

  server.On<C2S_User_InviteFriend_GetReward>(
      [&server](Session& session, Account& account, const C2S_User_InviteFriend_GetReward& request) {
    const auto row = TBL::INVITEFRIENDREWARDDATA_TABLE::FindById(request.NInviteRewardID());
    if (!row || StateOf(account, *row) != InviteRewardState::Enable)
      return session.Refuse<S2C_User_InviteFriend_GetReward>(NotReady);
    account.invite_rewards.push_back(row->InviteRewardID);
    List<Item> items;
    for (size_t i = 0; i < row->RewardItemID.size(); ++i)
      items.push_back({row->RewardItemID[i], row->RewardItemAmount[i]});
    const Reward reward = Give(account, items, server.Now());
    session.Send<S2C_User_InviteFriend_GetReward>(
        0, ToRecord(account, *row), ToRecords(reward.items), ToRecords(reward.cards), ToRecords(reward.over), ToRecords(reward.packs));
    TellTickets(session, account, reward);
  });
}

}  // namespace backend
