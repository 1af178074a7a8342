#include "backend/game/missions.h"

#include <algorithm>

#include "tables/mission_tables.h"

namespace backend {

static int GoalOf(int step) { return MissionGoal(*TBL::SUBMISSIONDATA_TABLE::FindById(step)); }
static const List<int>& StepsOf(int mission) { return TBL::MISSIONDATA_TABLE::FindById(mission)->SubMissionGroup; }

bool IsDone(const SubMission& step) { return step.count >= GoalOf(step.id); }

bool StartNextStep(GuideMission& mission) {
  const List<int>& steps = StepsOf(mission.id);
  const size_t reached_count = mission.subs.size();
  if (reached_count == steps.size() || (reached_count > 0 && !IsDone(mission.subs.back()))) return false;
  mission.subs.push_back({steps[reached_count], 0, false});
  return true;
}

void StartNextMission(GuideMission& mission) {
  List<GuideMission> all;  // all missions in their order; none of them has been started
  for (const auto& chapter : TBL::CHAPTERMISSIONDATA_TABLE::RowsRef())
    for (const int id : chapter->MissionGroup) all.push_back({chapter->ChapterID, id, {}, false});
  auto next = std::ranges::find(all, mission.id, &GuideMission::id);
  if (next != all.end())
    ++next;
  else  // the account is new, or the tables no longer contain its mission, so take the next higher id
    next = std::ranges::find_if(all, [&](const GuideMission& candidate) { return candidate.id > mission.id; });
  if (next != all.end()) {
    mission = *next;
    StartNextStep(mission);
    return;
  }
  mission.chapter = all.back().chapter;
  mission.id = all.back().id;
  mission.all_clear = true;
}

void AdaptToTables(GuideMission& mission) {
  // Starts the next mission if the tables no longer contain the current one, or if the player has done all missions and
  // the tables now contain new ones.
  if (mission.all_clear || !TBL::MISSIONDATA_TABLE::FindById(mission.id)) StartNextMission(mission);
  const List<SubMission> old_steps = std::exchange(mission.subs, {});
  const auto find_old = [&](int step) { return std::ranges::find(old_steps, step, &SubMission::id); };
  const List<int>& steps = StepsOf(mission.id);
  // The tables may now contain other steps for this mission. The player has reached the last step that is also in
  // `old_steps`, and all steps before it.
  size_t reached_count = steps.size();  // the right number if the player has done all missions
  if (!mission.all_clear)
    while (reached_count > 0 && find_old(steps[reached_count - 1]) == old_steps.end()) --reached_count;
  for (size_t i = 0; i < reached_count; ++i) {
    const auto old_step = find_old(steps[i]);
    // If this step is new in the tables, it counts as done, and its reward as taken.
    SubMission step = old_step == old_steps.end() ? SubMission{steps[i], 0, true} : *old_step;
    const bool is_done = step.rewarded || i + 1 < reached_count;
    if (is_done) step.count = GoalOf(step.id);  // its goal may be higher now
    mission.subs.push_back(step);
  }
  StartNextStep(mission);
}

}  // namespace backend
