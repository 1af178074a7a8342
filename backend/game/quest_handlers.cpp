// Requests about quests, daily rewards, and the card packs that players buy with quest points.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/quests.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/enums.h"
#include "protocol/quest_generated.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

// Result codes of the answers. The code 1 has two meanings: TooFewPoints in S2C_User_Quest_GetCardPack, and WrongQuest
// in all other answers.
enum QuestResult { TooFewPoints = 1, WrongQuest = 1, NoMoreLeft = 3, WrongState = 4, CannotAfford = 5 };

// The reward for a quest (row of QUESTDATA), or a daily reward (row of DAILYREWARDDATA).
List<Item> RewardOf(const auto& row) {
  List<Item> items{{row.RewardID, row.RewardAmount}};
  if (row.QuestRewardPoint > 0) items.push_back({Id(UserItemType::QuestPoint), row.QuestRewardPoint});
  return items;
}

// Returns the quest in the slot if it is in this state. If not, or if there is no such slot, returns null.
Quest* FindQuest(Account& account, size_t slot, QuestState state) {
  if (slot >= account.quests.slots.size()) return nullptr;
  Quest& quest = account.quests.slots[slot];
  return quest.state == static_cast<int>(state) ? &quest : nullptr;
}

void AddSlotHandlers(GameServer& server) {
  server.On<C2S_User_Quest_GetQuestReward>(
      [&server](Session& session, Account& account, const C2S_User_Quest_GetQuestReward& request) {
    Quest* const quest = FindQuest(account, request.NSlot(), QuestState::Done);
    if (!quest) {
      session.Refuse<S2C_User_Quest_GetQuestReward>(WrongQuest);
      return;
    }
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest->id);
    *quest = {0, static_cast<int>(QuestState::Waiting), 0};
    const Reward reward = GiveUnpacked(account, RewardOf(*row), server.Now());
    session.Send<S2C_User_Quest_GetQuestReward>({.StChangedQuestInfo = ToRecord(request.NSlot(), *quest),
        .StChangedItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
    CountDeed(session, account, Deed::TakeQuestReward);
  });

  server.On<C2S_User_Quest_ChangeQuest>(
      [](Session& session, Account& account, const C2S_User_Quest_ChangeQuest& request) {
    Quests& quests = account.quests;
    const auto refuse = [&](QuestResult result) {
      session.Send<S2C_User_Quest_ChangeQuest>({.NResult = result, .NChangeQuestCount = quests.changes_today});
    };
    Quest* const quest = FindQuest(account, request.NSlot(), QuestState::Doing);
    if (!quest) {
      refuse(WrongQuest);
      return;
    }
    if (quests.changes_today >= MaxQuestChanges()) {
      refuse(NoMoreLeft);
      return;
    }
    const auto paid = Pay(account, CostOfChange(quests));
    if (!paid) {
      refuse(CannotAfford);
      return;
    }
    ++quests.changes_today;
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_ChangeQuest>({.StChangedQuestInfo = ToRecord(request.NSlot(), *quest),
        .StChangedItemInfoList = ToRecords(*paid),
        .StChangedCostInfo = ToRecord(CostOfChange(quests)),
        .NChangeQuestCount = quests.changes_today});
  });

  server.On<C2S_User_Quest_AddQuest>([](Session& session, Account& account, const C2S_User_Quest_AddQuest& request) {
    Quests& quests = account.quests;
    const auto refuse = [&](QuestResult result) {
      session.Send<S2C_User_Quest_AddQuest>({.NResult = result, .NAddQuestCount = quests.additions_today});
    };
    Quest* const quest = FindQuest(account, request.NSlot(), QuestState::Waiting);
    if (!quest) {
      refuse(WrongState);
      return;
    }
    if (quests.additions_today >= MaxQuestAdditions()) {
      refuse(NoMoreLeft);
      return;
    }
    const auto paid = Pay(account, CostOfAddition(quests));
    if (!paid) {
      refuse(CannotAfford);
      return;
    }
    ++quests.additions_today;
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_AddQuest>({.StChangedQuestInfo = ToRecord(request.NSlot(), *quest),
        .StChangedItemInfoList = ToRecords(*paid),
        .StChangedCostInfo = ToRecord(CostOfAddition(quests)),
        .NAddQuestCount = quests.additions_today});
  });

  server.On<C2S_User_Quest_UnlockSlot>(
      [](Session& session, Account& account, const C2S_User_Quest_UnlockSlot& request) {
    Quest* const quest = FindQuest(account, request.NSlot(), QuestState::Lock);
    const auto row = TBL::QUESTSLOTDATA_TABLE::FindById(request.NSlot());
    if (!quest || !row || row->QuestSlotPerClass > account.player_class) {
      session.Refuse<S2C_User_Quest_UnlockSlot>(WrongQuest);
      return;
    }
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_UnlockSlot>(0, ToRecord(request.NSlot(), *quest));
  });
}

void AddRewardHandlers(GameServer& server) {
  server.On<C2S_User_Quest_GetCardPack>([](Session& session, Account& account, const C2S_User_Quest_GetCardPack&) {
    const auto [pack, points] = CurrentPack(account.quests);
    const auto paid = Pay(account, {Id(UserItemType::QuestPoint), points});
    if (!paid) {
      session.Send<S2C_User_Quest_GetCardPack>(
          {.NResult = TooFewPoints, .NCardPackID = pack, .NNeedQuestPoint = points});
      return;
    }
    const OpenedPack opened = OpenPack(account, pack, account.player_class);
    List<Item> items = opened.items;
    // The message has one list for all changes of items, so it also contains the price.
    items.insert(items.end(), paid->begin(), paid->end());
    OfferNextPack(account.quests);
    const auto [next_pack, next_points] = CurrentPack(account.quests);
    session.Send<S2C_User_Quest_GetCardPack>({.StChangedCardInfoList = ToRecords(opened.cards),
        .StChangedItemInfoList = ToRecords(items),
        .NCardPackID = next_pack,
        .NNeedQuestPoint = next_points,
        .StCountOverInfoList = ToRecords(opened.surplus)});
  });

  server.On<C2S_User_Quest_GetDailyReward>(
      [&server](Session& session, Account& account, const C2S_User_Quest_GetDailyReward& request) {
    List<DailyReward>& daily = account.quests.daily;
    const std::int64_t now = server.Now();
    const size_t slot = request.NSlot();
    const bool can_be_taken = slot < daily.size() && !daily[slot].taken_at &&
                              (slot == 0 || (daily[slot - 1].taken_at && daily[slot - 1].next_reward_at <= now));
    if (!can_be_taken) {
      session.Refuse<S2C_User_Quest_GetDailyReward>(WrongState);
      return;
    }
    const auto row = TBL::DAILYREWARDDATA_TABLE::FindById(daily[slot].id);
    const bool is_last = slot + 1 == daily.size();
    daily[slot].taken_at = now;
    daily[slot].next_reward_at =
        is_last ? StartOfNextDay(now) : now + TBL::DAILYREWARDDATA_TABLE::FindById(daily[slot + 1].id)->DailyRewardTerm;
    const Reward reward = GiveUnpacked(account, RewardOf(*row), now);
    session.Send<S2C_User_Quest_GetDailyReward>({.StChangedDailyRewardInfo = ToRecord(slot, daily[slot]),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StChangedItemInfoList = ToRecords(reward.items),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
  });
}

}  // namespace

void AddQuestHandlers(GameServer& server) {
  AddSlotHandlers(server);
  AddRewardHandlers(server);
}

}  // namespace backend
