#include "backend/game/deeds.h"

#include <algorithm>

#include "backend/game/records.h"
#include "protocol/enums.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "tables/mission_tables.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {

static void CountForQuests(Session& session, Account& account, Deed deed) {
  for (size_t slot = 0; slot < account.quests.slots.size(); ++slot) {
    Quest& quest = account.quests.slots[slot];
    if (quest.state != static_cast<int>(QuestState::Doing)) continue;
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id);
    if (row->QuestType != static_cast<int>(deed)) continue;
    if (++quest.count >= row->QuestCount) quest.state = static_cast<int>(QuestState::Done);
    session.Send<S2C_User_Quest_UpdateQuest>(ToRecord(slot, quest));
  }
}

static void CountForMission(Session& session, Account& account, Deed deed) {
  Missions& missions = account.missions;
  if (missions.subs.empty()) return;
  SubMission& active = missions.subs.back();
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(active.id);
  const int goal = MissionGoal(*row);
  if (row->MissionType != static_cast<int>(deed) || active.count >= goal) return;
  ++active.count;

  List<SubMission> changed{active};
  const auto& group = TBL::MISSIONDATA_TABLE::FindById(missions.id)->SubMissionGroup;
  if (const auto next = std::ranges::find(group, active.id) + 1; active.count >= goal && next != group.end())
    changed.push_back(missions.subs.emplace_back(*next, 0, false));
  session.Send<S2C_User_SubMission_Update>(missions.chapter, missions.id, ToRecords(changed));
}

void Count(Session& session, Account& account, Deed deed) {
  CountForQuests(session, account, deed);
  CountForMission(session, account, deed);
}

}  // namespace backend
