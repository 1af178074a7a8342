#include "backend/game/quests.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "engine/random.h"
#include "protocol/enums.h"
#include "tables/quest_tables.h"

using NetworkVeltrane::QuestRefreshType, NetworkVeltrane::QuestState;

namespace backend {

Quest DrawQuest(const Account& account) {
  List<int> available;
  for (const auto& quest : TBL::QUESTDATA_TABLE::RowsRef())
    if (quest->Class <= account.player_class && !std::ranges::count(account.quests.slots, quest->QuestID, &Quest::id))
      available.push_back(quest->QuestID);
  if (available.empty()) return {0, static_cast<int>(QuestState::Waiting), 0};
  const int chosen = engine::Random::Range(0, static_cast<int>(available.size()));
  return {available[chosen], static_cast<int>(QuestState::Doing), 0};
}

// Draws a random daily reward for the slot. If the table has none for the player's class, draws from those for the
// nearest lower class.
static DailyReward DrawDailyReward(int slot, int player_class) {
  const auto& rows = TBL::DAILYREWARDDATA_TABLE::RowsRef();
  int row_class = 0;
  for (const auto& reward : rows)
    if (reward->QuestSlot == slot && reward->Class <= player_class) row_class = std::max(row_class, reward->Class);
  float random_number = engine::Random::Range(0.f, 1.f);
  int drawn = 0;
  for (const auto& reward : rows) {
    if (reward->QuestSlot != slot || reward->Class != row_class) continue;
    drawn = reward->DailyRewardID;
    random_number -= reward->DailyRewardRatio;
    if (random_number < 0) break;
  }
  return {drawn, 0, 0};
}

void RenewQuests(Account& account, std::int64_t now) {
  Quests& quests = account.quests;
  if (now < quests.next_renewal) return;
  quests.next_renewal = StartOfNextDay(now);
  quests.changes_today = quests.additions_today = 0;
  if (quests.offered_pack == 0) OfferNextPack(quests);

  const auto& slots = TBL::QUESTSLOTDATA_TABLE::RowsRef();
  quests.slots.resize(slots.size());
  for (size_t i = 0; i < slots.size(); ++i) {
    const auto state = static_cast<QuestState>(quests.slots[i].state);
    const bool is_new = state == QuestState::None;  // the account is new, or QUESTSLOTDATA has a new slot
    if (is_new && slots[i]->QuestSlotPerClass > account.player_class)
      quests.slots[i].state = static_cast<int>(QuestState::Lock);
    else if (is_new || state == QuestState::Waiting)
      quests.slots[i] = DrawQuest(account);
  }

  quests.daily.clear();
  int slot_count = 0;
  for (const auto& reward : TBL::DAILYREWARDDATA_TABLE::RowsRef())
    slot_count = std::max(slot_count, reward->QuestSlot + 1);
  for (int slot = 0; slot < slot_count; ++slot) quests.daily.push_back(DrawDailyReward(slot, account.player_class));
}

CardPackOffer CurrentPack(const Quests& quests) {
  const auto row = TBL::QUESTCARDPACKDATA_TABLE::FindById(quests.offered_pack);
  return {row->RewardID, row->QuestPoint};
}

void OfferNextPack(Quests& quests) {
  const auto& packs = TBL::QUESTCARDPACKDATA_TABLE::RowsRef();
  const auto next =
      std::ranges::find_if(packs, [&](const auto& row) { return row->PackCycleId > quests.offered_pack; });
  quests.offered_pack = (next == packs.end() ? packs.at(0) : *next)->PackCycleId;
}

// QUESTREFRESHDATA has one row for each change or addition of a quest that is allowed per day.
static int MaxPerDay(QuestRefreshType type) {
  const auto is_of_type = [type](const auto& row) { return row->QuestRefreshType == static_cast<int>(type); };
  return static_cast<int>(std::ranges::count_if(TBL::QUESTREFRESHDATA_TABLE::RowsRef(), is_of_type));
}
static Item CostOfNextRefresh(QuestRefreshType type, int used_today) {
  for (const auto& row : TBL::QUESTREFRESHDATA_TABLE::RowsRef())
    if (row->QuestRefreshType == static_cast<int>(type) && row->QuestRefreshCount == used_today + 1)
      return {row->ItemID, row->QuestRefreshCost};
  return {};
}

Item CostOfChange(const Quests& quests) { return CostOfNextRefresh(QuestRefreshType::Refresh, quests.changes_today); }
Item CostOfAddition(const Quests& quests) { return CostOfNextRefresh(QuestRefreshType::Add, quests.additions_today); }
int MaxQuestChanges() { return MaxPerDay(QuestRefreshType::Refresh); }
int MaxQuestAdditions() { return MaxPerDay(QuestRefreshType::Add); }

}  // namespace backend
