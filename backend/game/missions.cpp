#include "backend/game/missions.h"

#include <algorithm>

#include "tables/mission_tables.h"

namespace backend {

static int GoalOf(int step) { return MissionGoal(*TBL::SUBMISSIONDATA_TABLE::FindById(step)); }
static const List<int>& StepsOf(int mission) { return TBL::MISSIONDATA_TABLE::FindById(mission)->SubMissionGroup; }

bool IsDone(const SubMission& step) { return step.count >= GoalOf(step.id); }

bool StartNextStep(Missions& missions) {
  const List<int>& steps = StepsOf(missions.id);
  const size_t reached_count = missions.subs.size();
  if (reached_count == steps.size() || (reached_count > 0 && !IsDone(missions.subs.back()))) return false;
  missions.subs.push_back({steps[reached_count], 0, false});
  return true;
}

void StartNextMission(Missions& missions) {
  List<Missions> all;  // the states in which the player begins each mission
  for (const auto& chapter : TBL::CHAPTERMISSIONDATA_TABLE::RowsRef())
    for (const int id : chapter->MissionGroup) all.push_back({chapter->ChapterID, id, {}, false});
  auto next = std::ranges::find(all, missions.id, &Missions::id);
  if (next != all.end())
    ++next;
  else  // the account is new, or the tables no longer have its mission, so continue with the next higher id
    next = std::ranges::find_if(all, [&](const Missions& mission) { return mission.id > missions.id; });
  if (next != all.end()) {
    missions = *next;
    StartNextStep(missions);
    return;
  }
  missions.chapter = all.back().chapter;
  missions.id = all.back().id;
  missions.all_clear = true;
}

void AdaptToTables(Missions& missions) {
  if (missions.all_clear || !TBL::MISSIONDATA_TABLE::FindById(missions.id)) StartNextMission(missions);
  const List<SubMission> old_steps = std::exchange(missions.subs, {});
  const auto find_old = [&](int step) { return std::ranges::find(old_steps, step, &SubMission::id); };
  const List<int>& steps = StepsOf(missions.id);
  // The player has reached the steps up to the last one that is among `old_steps`, or all if all missions are done.
  size_t reached_count = steps.size();
  while (reached_count > 0 && !missions.all_clear && find_old(steps[reached_count - 1]) == old_steps.end())
    --reached_count;
  for (size_t i = 0; i < reached_count; ++i) {
    const auto old_step = find_old(steps[i]);
    // A new step counts as done and rewarded if the player had already reached a later one.
    SubMission step = old_step == old_steps.end() ? SubMission{steps[i], 0, true} : *old_step;
    const bool is_done = step.rewarded || i + 1 < reached_count;
    if (is_done) step.count = GoalOf(step.id);  // stays done, even if the step now needs more
    missions.subs.push_back(step);
  }
  StartNextStep(missions);
}

}  // namespace backend
