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

void Deeds::Count(const Done& done) {
  const auto asks = [&](int type, int mode, int target) {
    const bool class_passed = done.deed == Deed::ReachClass && target < done.target;
    return type == static_cast<int>(done.deed) && (mode == 0 || mode == static_cast<int>(done.mode)) &&
           (target == 0 || target == done.target || class_passed);
  };
  List<Quest>& slots = account_.quests.slots;
  for (size_t slot = 0; slot < slots.size(); ++slot) {
    Quest& quest = slots[slot];
    if (quest.state != static_cast<int>(QuestState::Doing)) continue;
    const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id);
    if (!asks(row->QuestType, row->QuestMode, row->QuestTarget)) continue;
    quest.count = std::min(quest.count + done.count, row->QuestCount);
    if (quest.count == row->QuestCount) quest.state = static_cast<int>(QuestState::Done);
    quests_.insert(slot);
  }

  Missions& missions = account_.missions;
  if (missions.subs.empty()) return;
  SubMission& active = missions.subs.back();
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(active.id);
  const int goal = MissionGoal(*row);
  if (active.count >= goal || !asks(row->MissionType, row->MissionMode, row->MissionTarget)) return;
  active.count = std::min(active.count + done.count, goal);
  step_moved_ = true;
  if (StartNextStep(missions)) step_began_ = true;
}

std::vector<Record<QuestInfo>> Deeds::Quests() const {
  std::vector<Record<QuestInfo>> moved;
  for (const size_t slot : quests_) moved.push_back(ToRecord(slot, account_.quests.slots[slot]));
  return moved;
}

List<Packet> Deeds::News() const {
  List<Packet> news;
  for (const auto& quest : Quests()) news.push_back(Build<S2C_User_Quest_UpdateQuest>(quest));
  const Missions& missions = account_.missions;
  if (step_moved_ && !missions.subs.empty())
    news.push_back(Build<S2C_User_SubMission_Update>(missions.chapter, missions.id,
        ToRecords(step_began_ ? missions.subs : List<SubMission>{missions.subs.back()})));
  return news;
}

void Count(Session& session, Account& account, Deed deed) {
  Deeds deeds(account);
  deeds.Count({deed});
  for (const Packet& news : deeds.News()) session.connection.Send(news);
}

}  // namespace backend
