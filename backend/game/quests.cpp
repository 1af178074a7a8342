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

// Draws from the slot's rows for the highest class that the player has reached.
static DailyReward DrawDaily(int slot, int player_class) {
  const auto& rows = TBL::DAILYREWARDDATA_TABLE::RowsRef();
  int row_class = 0;
  for (const auto& reward : rows)
    if (reward->QuestSlot == slot && reward->Class <= player_class) row_class = std::max(row_class, reward->Class);
  float chance = engine::Random::Range(0.f, 1.f);
  int last = 0;
  for (const auto& reward : rows) {
    if (reward->QuestSlot != slot || reward->Class != row_class) continue;
    last = reward->DailyRewardID;
    chance -= reward->DailyRewardRatio;
    if (chance < 0) break;
  }
  return {last, 0, 0};
}

void RenewQuests(Account& account, std::int64_t now) {
  Quests& quests = account.quests;
  if (now < quests.reset) return;
  quests.reset = NextDay(now);
  quests.changes = quests.additions = 0;
  if (quests.pack == 0) StartNextPack(quests);

  const auto& slots = TBL::QUESTSLOTDATA_TABLE::RowsRef();
  const bool is_new_account = quests.slots.empty();
  quests.slots.resize(slots.size());
  for (size_t i = 0; i < slots.size(); ++i) {
    const auto state = static_cast<QuestState>(quests.slots[i].state);
    if (is_new_account && slots[i]->QuestSlotPerClass > account.player_class)
      quests.slots[i].state = static_cast<int>(QuestState::Lock);
    else if (is_new_account || state == QuestState::Waiting)
      quests.slots[i] = DrawQuest(account);
  }

  quests.daily.clear();
  int count = 0;
  for (const auto& reward : TBL::DAILYREWARDDATA_TABLE::RowsRef()) count = std::max(count, reward->QuestSlot + 1);
  for (int slot = 0; slot < count; ++slot) quests.daily.push_back(DrawDaily(slot, account.player_class));
}

PointPack QuestPack(const Quests& quests) {
  const auto row = TBL::QUESTCARDPACKDATA_TABLE::FindById(quests.pack);
  return {row->RewardID, row->QuestPoint};
}

void StartNextPack(Quests& quests) {
  const auto& packs = TBL::QUESTCARDPACKDATA_TABLE::RowsRef();
  const auto next = std::ranges::find_if(packs, [&](const auto& row) { return row->PackCycleId > quests.pack; });
  quests.pack = (next == packs.end() ? packs.at(0) : *next)->PackCycleId;
}

static int MaxUses(QuestRefreshType type) {
  const auto is_of_type = [type](const auto& row) { return row->QuestRefreshType == static_cast<int>(type); };
  return static_cast<int>(std::ranges::count_if(TBL::QUESTREFRESHDATA_TABLE::RowsRef(), is_of_type));
}
static Item Cost(QuestRefreshType type, int used) {
  for (const auto& row : TBL::QUESTREFRESHDATA_TABLE::RowsRef())
    if (row->QuestRefreshType == static_cast<int>(type) && row->QuestRefreshCount == used + 1)
      return {row->ItemID, row->QuestRefreshCost};
  return {};
}

Item CostOfChange(const Quests& quests) { return Cost(QuestRefreshType::Refresh, quests.changes); }
Item CostOfAddition(const Quests& quests) { return Cost(QuestRefreshType::Add, quests.additions); }
int MaxQuestChanges() { return MaxUses(QuestRefreshType::Refresh); }
int MaxQuestAdditions() { return MaxUses(QuestRefreshType::Add); }

}  // namespace backend
