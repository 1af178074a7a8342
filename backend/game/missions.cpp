#include "backend/game/missions.h"

#include <algorithm>

#include "tables/mission_tables.h"

namespace backend {

static int Goal(int step) { return MissionGoal(*TBL::SUBMISSIONDATA_TABLE::FindById(step)); }
static const List<int>& StepsOf(int mission) { return TBL::MISSIONDATA_TABLE::FindById(mission)->SubMissionGroup; }

bool IsDone(const SubMission& step) { return step.count >= Goal(step.id); }

bool StartNextStep(Missions& missions) {
  const List<int>& steps = StepsOf(missions.id);
  const size_t reached = missions.subs.size();
  if (reached == steps.size() || (reached > 0 && !IsDone(missions.subs.back()))) return false;
  missions.subs.push_back({steps[reached], 0, false});
  return true;
}

void StartNextMission(Missions& missions) {
  List<Missions> all;
  for (const auto& chapter : TBL::CHAPTERMISSIONDATA_TABLE::RowsRef())
    for (const int id : chapter->MissionGroup) all.push_back({chapter->ChapterID, id, {}, false});
  auto next = std::ranges::find(all, missions.id, &Missions::id);
  if (next != all.end())
    ++next;
  else  // the tables have lost this mission; the next one has the next higher id
    next = std::ranges::find_if(all, [&](const Missions& one) { return one.id > missions.id; });
  if (next != all.end()) return missions = *next, void(StartNextStep(missions));
  missions.chapter = all.back().chapter;
  missions.id = all.back().id;
  missions.all_clear = true;
}

void FollowTables(Missions& missions) {
  if (missions.all_clear || !TBL::MISSIONDATA_TABLE::FindById(missions.id)) StartNextMission(missions);
  const List<SubMission> had = std::exchange(missions.subs, {});
  const auto find = [&](int step) { return std::ranges::find(had, step, &SubMission::id); };
  const List<int>& steps = StepsOf(missions.id);
  size_t reached = steps.size();
  while (reached > 0 && !missions.all_clear && find(steps[reached - 1]) == had.end()) --reached;
  for (size_t i = 0; i < reached; ++i) {
    const auto own = find(steps[i]);
    SubMission& step = missions.subs.emplace_back(own == had.end() ? SubMission{steps[i], 0, true} : *own);
    if (step.rewarded || i + 1 < reached) step.count = Goal(step.id);  // done steps stay done, even if they need more
  }
  StartNextStep(missions);
}

}  // namespace backend
