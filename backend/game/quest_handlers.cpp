// Quests, daily rewards, class rewards and the season pass.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/progress.h"
#include "backend/game/quests.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/enums.h"
#include "protocol/quest_generated.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum QuestResult { TooFewPoints = 1, WrongQuest = 1, NoMoreLeft = 3, WrongState = 4, TooDear = 5 };

// An answer that has no place for packs tells their contents, and the quest points beside them.
Reward GiveUnpacked(Account& account, const Item& item, int quest_points, std::int64_t now) {
  List<Item> items{item};
  if (quest_points > 0) items.push_back({Id(UserItemType::QuestPoint), quest_points});
  Reward reward = Give(account, items, now);
  reward.Unpack();
  return reward;
}

Quest* QuestIn(Account& account, size_t slot, QuestState state) {
  if (slot >= account.quests.slots.size()) return nullptr;
  Quest& quest = account.quests.slots[slot];
  return quest.state == static_cast<int>(state) ? &quest : nullptr;
}

void AddQuestSlotHandlers(GameServer& server) {
  server.On<C2S_User_Quest_GetQuestReward>(
      [&server](Session& session, Account& account, const C2S_User_Quest_GetQuestReward& request) {
    Quest* const quest = QuestIn(account, request.NSlot(), QuestState::Done);
    if (!quest) return session.Refuse<S2C_User_Quest_GetQuestReward>(WrongQuest);
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest->id);
    *quest = {0, static_cast<int>(QuestState::Waiting), 0};
    const Reward reward =
        GiveUnpacked(account, {row->RewardID, row->RewardAmount}, row->QuestRewardPoint, server.Now());
    session.Send<S2C_User_Quest_GetQuestReward>(
        0, ToRecord(request.NSlot(), *quest), ToRecords(reward.items), ToRecords(reward.cards), ToRecords(reward.over));
    TellTickets(session, account, reward);
    Count(session, account, Deed::TakeQuestReward);
  });

  server.On<C2S_User_Quest_ChangeQuest>(
      [](Session& session, Account& account, const C2S_User_Quest_ChangeQuest& request) {
    Quests& quests = account.quests;
    const auto refuse = [&](QuestResult result) {
      session.Send<S2C_User_Quest_ChangeQuest>(result, nullptr, nullptr, nullptr, quests.changes);
    };
    Quest* const quest = QuestIn(account, request.NSlot(), QuestState::Doing);
    if (!quest) return refuse(WrongQuest);
    if (quests.changes >= MostChanges()) return refuse(NoMoreLeft);
    const auto paid = Pay(account, CostOfChange(quests));
    if (!paid) return refuse(TooDear);
    ++quests.changes;
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_ChangeQuest>(
        0, ToRecord(request.NSlot(), *quest), ToRecords(*paid), ToRecord(CostOfChange(quests)), quests.changes);
  });

  server.On<C2S_User_Quest_AddQuest>([](Session& session, Account& account, const C2S_User_Quest_AddQuest& request) {
    Quests& quests = account.quests;
    const auto refuse = [&](QuestResult result) {
      session.Send<S2C_User_Quest_AddQuest>(result, nullptr, nullptr, nullptr, quests.additions);
    };
    Quest* const quest = QuestIn(account, request.NSlot(), QuestState::Waiting);
    if (!quest) return refuse(WrongState);
    if (quests.additions >= MostAdditions()) return refuse(NoMoreLeft);
    const auto paid = Pay(account, CostOfAddition(quests));
    if (!paid) return refuse(TooDear);
    ++quests.additions;
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_AddQuest>(
        0, ToRecord(request.NSlot(), *quest), ToRecords(*paid), ToRecord(CostOfAddition(quests)), quests.additions);
  });

  server.On<C2S_User_Quest_UnlockSlot>(
      [](Session& session, Account& account, const C2S_User_Quest_UnlockSlot& request) {
    Quest* const quest = QuestIn(account, request.NSlot(), QuestState::Lock);
    const auto row = TBL::QUESTSLOTDATA_TABLE::FindById(request.NSlot());
    if (!quest || !row || row->QuestSlotPerClass > account.player_class)
      return session.Refuse<S2C_User_Quest_UnlockSlot>(WrongQuest);
    *quest = DrawQuest(account);
    session.Send<S2C_User_Quest_UnlockSlot>(0, ToRecord(request.NSlot(), *quest));
  });
}

void AddQuestRewardHandlers(GameServer& server) {
  server.On<C2S_User_Quest_GetCardPack>([](Session& session, Account& account, const C2S_User_Quest_GetCardPack&) {
    const auto [pack, points] = QuestPack(account.quests);
    const auto paid = Pay(account, {Id(UserItemType::QuestPoint), points});
    if (!paid) return session.Send<S2C_User_Quest_GetCardPack>(TooFewPoints, nullptr, nullptr, pack, points, nullptr);
    const OpenedPack opened = OpenPack(account, pack, account.player_class);
    List<Item> items = opened.items;
    items.insert(items.end(), paid->begin(), paid->end());
    const auto& packs = TBL::QUESTCARDPACKDATA_TABLE::RowsRef();
    const auto next =
        std::ranges::find_if(packs, [&](const auto& row) { return row->PackCycleId > account.quests.pack; });
    account.quests.pack = (next == packs.end() ? packs.at(0) : *next)->PackCycleId;
    const auto [next_pack, next_points] = QuestPack(account.quests);
    session.Send<S2C_User_Quest_GetCardPack>(
        0, ToRecords(opened.cards), ToRecords(items), next_pack, next_points, ToRecords(opened.over));
    Count(session, account, Deed::OpenPack);
  });

  server.On<C2S_User_Quest_GetDailyReward>(
      [&server](Session& session, Account& account, const C2S_User_Quest_GetDailyReward& request) {
    List<DailyReward>& daily = account.quests.daily;
    const std::int64_t now = server.Now();
    const size_t slot = request.NSlot();
    const bool open = slot < daily.size() && !daily[slot].taken &&
                      (slot == 0 || (daily[slot - 1].taken && daily[slot - 1].next <= now));
    if (!open) return session.Refuse<S2C_User_Quest_GetDailyReward>(WrongState);
    const auto row = TBL::DAILYREWARDDATA_TABLE::FindById(daily[slot].id);
    const bool last = slot + 1 == daily.size();
    daily[slot].taken = now;
    daily[slot].next =
        last ? NextDay(now) : now + TBL::DAILYREWARDDATA_TABLE::FindById(daily[slot + 1].id)->DailyRewardTerm;
    const Reward reward = GiveUnpacked(account, {row->RewardID, row->RewardAmount}, row->QuestRewardPoint, now);
    session.Send<S2C_User_Quest_GetDailyReward>(
        0, ToRecord(slot, daily[slot]), ToRecords(reward.cards), ToRecords(reward.items), ToRecords(reward.over));
    TellTickets(session, account, reward);
  });
}

void AddClassRewardHandler(GameServer& server) {
  server.On<C2S_User_CollectReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_CollectReward_Get& request) {
    const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(request.NCollectID());
    if (!row || account.Count(Id(UserItemType::Trophy)) < row->Trophy || row->ID / 100 > account.player_class ||
        std::ranges::count(account.class_rewards, row->ID))
      return session.Send<S2C_User_CollectReward_Get>(
          WrongState, request.ECollectType(), nullptr, nullptr, nullptr, nullptr);
    account.class_rewards.push_back(row->ID);
    const Reward reward = GiveUnpacked(account, {row->RewardID, row->RewardAmount}, 0, server.Now());
    session.Send<S2C_User_CollectReward_Get>(0, request.ECollectType(),
        Record<CollectRewardInfo>(row->ID, server.Now()), ToRecords(reward.items), ToRecords(reward.cards),
        ToRecords(reward.over));
    TellTickets(session, account, reward);
    Count(session, account, Deed::TakeClassReward);
  });
}

void AddSeasonPassHandlers(GameServer& server) {
  server.On<C2S_User_SeasonPass_Unlock>([](Session& session, Account& account, const C2S_User_SeasonPass_Unlock&) {
    const int tier = account.Count(Id(UserItemType::SeasonPassTier));
    const auto row = TBL::SEASONPASSDATA_TABLE::FindById(tier);
    if (!row || !TBL::SEASONPASSDATA_TABLE::FindById(tier + 1))
      return session.Refuse<S2C_User_SeasonPass_Unlock>(WrongState);
    auto changes = Pay(account, {Id(UserItemType::Cash), row->SeasonPassOpenCash});
    constexpr int TooFewJewels = 3;
    if (!changes) return session.Refuse<S2C_User_SeasonPass_Unlock>(TooFewJewels);
    account.Add(Id(UserItemType::SeasonPassTier), 1);
    changes->push_back({Id(UserItemType::SeasonPassTier), 1});
    session.Send<S2C_User_SeasonPass_Unlock>(0, ToRecords(*changes));
  });

  server.On<C2S_User_SeasonPass_Get>(
      [&server](Session& session, Account& account, const C2S_User_SeasonPass_Get& request) {
    const auto row = TBL::SEASONPASSDATA_TABLE::FindById(request.NTier());
    const bool paid = request.NGetCharge();
    auto tier = std::ranges::find(account.pass, request.NTier(), &PassTier::tier);
    if (!row || request.NTier() > account.Count(Id(UserItemType::SeasonPassTier)) ||
        (paid && account.Count(Id(UserItemType::SeasonPassTicket)) <= 0) ||
        (tier != account.pass.end() && (paid ? tier->paid : tier->free)))
      return session.Refuse<S2C_User_SeasonPass_Get>(WrongState);
    if (tier == account.pass.end()) tier = account.pass.insert(tier, PassTier{request.NTier()});
    (paid ? tier->paid : tier->free) = true;
    const Item item =
        paid ? Item{row->BuyRewardID, row->BuyRewardAmount} : Item{row->FreeRewardID, row->FreeRewardAmount};
    const Reward reward = GiveUnpacked(account, item, 0, server.Now());
    session.Send<S2C_User_SeasonPass_Get>(
        0, ToRecord(*tier), ToRecords(reward.items), ToRecords(reward.cards), ToRecords(reward.over));
    TellTickets(session, account, reward);
  });

  server.On<C2S_User_SeasonPass_GetGold>([](Session& session, Account& account, const C2S_User_SeasonPass_GetGold&) {
    const int gold = GoldInBox(account), points = account.Count(Id(UserItemType::SeasonPassGoldPoint));
    if (gold == 0) return session.Refuse<S2C_User_SeasonPass_GetGold>(WrongState);
    const List<Item> changes{{Id(UserItemType::Gold), gold}, {Id(UserItemType::SeasonPassGold), gold},
        {Id(UserItemType::SeasonPassGoldPoint), -points}};
    for (const Item& change : changes) account.Add(change.id, change.count);
    session.Send<S2C_User_SeasonPass_GetGold>(0, ToRecords(changes));
  });
}

}  // namespace

void AddQuestHandlers(GameServer& server) {
  AddQuestSlotHandlers(server);
  AddQuestRewardHandlers(server);
  AddClassRewardHandler(server);
  AddSeasonPassHandlers(server);
}

}  // namespace backend
