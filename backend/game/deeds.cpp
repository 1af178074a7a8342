#include "backend/game/deeds.h"

#include <algorithm>

#include "backend/game/game_server.h"
#include "backend/game/missions.h"
#include "backend/game/records.h"
#include "protocol/enums.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "tables/mission_tables.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {

// Whether the deed counts for a quest or a mission step. `type`, `mode` and `target` come from the table row of the
// quest or step. If `mode` or `target` is 0, any mode or target counts.
static bool Matches(int type, int mode, int target, const DoneDeed& done) {
  const bool has_passed_class = done.deed == Deed::ReachClass && target < done.target;
  return type == static_cast<int>(done.deed) && (mode == 0 || mode == static_cast<int>(done.mode)) &&
         (target == 0 || target == done.target || has_passed_class);
}

void DeedCounter::Count(const DoneDeed& done) {
  List<Quest>& slots = account_.quests.slots;
  for (size_t slot = 0; slot < slots.size(); ++slot) {
    Quest& quest = slots[slot];
    if (quest.state != static_cast<int>(QuestState::Doing)) continue;
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id);
    if (!Matches(row->QuestType, row->QuestMode, row->QuestTarget, done)) continue;
    quest.count = std::min(quest.count + done.count, row->QuestCount);
    if (quest.count == row->QuestCount) quest.state = static_cast<int>(QuestState::Done);
    progressed_quests_.insert(slot);
  }
  CountForMission(done);
}

void DeedCounter::CountForMission(const DoneDeed& done) {
  GuideMission& mission = account_.guide_mission;
  if (mission.subs.empty()) return;
  SubMission& step = mission.subs.back();
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(step.id);
  const int goal = MissionGoal(*row);
  if (step.count >= goal || !Matches(row->MissionType, row->MissionMode, row->MissionTarget, done)) return;
  step.count = std::min(step.count + done.count, goal);
  has_step_progressed_ = true;
  if (StartNextStep(mission)) has_step_started_ = true;
}

std::vector<Record<QuestInfo>> DeedCounter::ProgressedQuests() const {
  std::vector<Record<QuestInfo>> quests;
  for (const size_t slot : progressed_quests_) quests.push_back(ToRecord(slot, account_.quests.slots[slot]));
  return quests;
}

List<Packet> DeedCounter::Messages() const {
  List<Packet> messages;
  for (const auto& quest : ProgressedQuests()) messages.push_back(Build<S2C_User_Quest_UpdateQuest>(quest));
  const GuideMission& mission = account_.guide_mission;
  // When a new step starts, clients expect a list of all steps up to the new one. Otherwise, they expect only the
  // current step.
  if (has_step_progressed_ && !mission.subs.empty())
    messages.push_back(Build<S2C_User_SubMission_Update>(mission.chapter, mission.id,
        ToRecords(has_step_started_ ? mission.subs : List<SubMission>{mission.subs.back()})));
  return messages;
}

void CountDeed(Session& session, Account& account, Deed deed) {
  DeedCounter deeds(account);
  deeds.Count({deed});
  for (const Packet& message : deeds.Messages()) session.connection.Send(message);
}

}  // namespace backend
