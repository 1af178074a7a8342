// Handles requests for the rewards of the season pass, and for class rewards.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/progress.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/quest_generated.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int WrongState = 4;

// Whether the player has reached this reward for a class, and has not taken it yet.
static bool CanTake(const Account& account, const TBL::TROPHYCOLLECTREWARD& reward) {
  const int reward_class = reward.ID / 100;  // for example, 1402 is the id of the second reward for class 14
  return account.player_class >= reward_class && account.Count(Id(UserItemType::Trophy)) >= reward.Trophy &&
         !std::ranges::count(account.class_rewards, reward.ID);
}

void AddSeasonHandlers(GameServer& server) {
  server.On<C2S_User_CollectReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_CollectReward_Get& request) {
    const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(request.NCollectID());
    if (!row || !CanTake(account, *row)) {
      session.Send<S2C_User_CollectReward_Get>({.NResult = WrongState, .ECollectType = request.ECollectType()});
      return;
    }
    account.class_rewards.push_back(row->ID);
    const Reward reward = GiveUnpacked(account, {{row->RewardID, row->RewardAmount}}, server.Now());
    session.Send<S2C_User_CollectReward_Get>({.ECollectType = request.ECollectType(),
        .StChangedCollectRewardInfo = Record<CollectRewardInfo>(row->ID, server.Now()),
        .StChangedItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
    CountDeed(session, account, Deed::TakeClassReward);
  });

  // The player pays jewels to complete the current tier at once.
  server.On<C2S_User_SeasonPass_Unlock>(
      [&server](Session& session, Account& account, const C2S_User_SeasonPass_Unlock&) {
    const int tier = account.Count(Id(UserItemType::SeasonPassTier));
    const auto row = TBL::SEASONPASSDATA_TABLE::FindById(tier);
    if (!CurrentSeason(server.Now()) || !row || !TBL::SEASONPASSDATA_TABLE::FindById(tier + 1)) {
      session.Refuse<S2C_User_SeasonPass_Unlock>(WrongState);
      return;
    }
    auto changes = Pay(account, {Id(UserItemType::Cash), row->SeasonPassOpenCash});
    constexpr int TooFewJewels = 3;
    if (!changes) {
      session.Refuse<S2C_User_SeasonPass_Unlock>(TooFewJewels);
      return;
    }
    account.Add(Id(UserItemType::SeasonPassTier), 1);
    changes->push_back({Id(UserItemType::SeasonPassTier), 1});
    session.Send<S2C_User_SeasonPass_Unlock>(0, ToRecords(*changes));
  });

  server.On<C2S_User_SeasonPass_Get>(
      [&server](Session& session, Account& account, const C2S_User_SeasonPass_Get& request) {
    const auto row = TBL::SEASONPASSDATA_TABLE::FindById(request.NTier());
    const bool wants_paid_reward = request.NGetCharge();
    auto tier = std::ranges::find(account.pass, request.NTier(), &PassTier::tier);
    const bool is_reached = request.NTier() <= account.Count(Id(UserItemType::SeasonPassTier));
    const bool lacks_pass = wants_paid_reward && !HasSeasonPass(account);
    const bool is_taken =
        tier != account.pass.end() && (wants_paid_reward ? tier->took_paid_reward : tier->took_free_reward);
    if (!row || !is_reached || lacks_pass || is_taken) {
      session.Refuse<S2C_User_SeasonPass_Get>(WrongState);
      return;
    }
    if (tier == account.pass.end()) tier = account.pass.insert(tier, PassTier{request.NTier()});
    bool& is_reward_taken = wants_paid_reward ? tier->took_paid_reward : tier->took_free_reward;
    is_reward_taken = true;
    const Item item = wants_paid_reward ? Item{row->BuyRewardID, row->BuyRewardAmount}
                                        : Item{row->FreeRewardID, row->FreeRewardAmount};
    const Reward reward = GiveUnpacked(account, {item}, server.Now());
    session.Send<S2C_User_SeasonPass_Get>({.StChangedSeasonPassInfo = ToRecord(*tier),
        .StChangedItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
  });

  server.On<C2S_User_SeasonPass_GetGold>([](Session& session, Account& account, const C2S_User_SeasonPass_GetGold&) {
    const int gold = GoldInBox(account);
    if (gold == 0) {
      session.Refuse<S2C_User_SeasonPass_GetGold>(WrongState);
      return;
    }
    // In each season, the season pass's box gives only a limited amount of gold. The item SeasonPassGold counts how
    // much the player has taken.
    const List<Item> changes{{Id(UserItemType::Gold), gold}, {Id(UserItemType::SeasonPassGold), gold},
        {Id(UserItemType::SeasonPassGoldPoint), -account.Count(Id(UserItemType::SeasonPassGoldPoint))}};
    for (const Item& change : changes) account.Add(change.id, change.count);
    session.Send<S2C_User_SeasonPass_GetGold>(0, ToRecords(changes));
  });
}

}  // namespace backend
