#pragma once
#include "backend/game/account.h"

namespace backend {

// Guide missions are done one after the other, and so are the steps of each mission. `Missions::subs` holds the steps
// of the current mission, up to the current step.
bool IsDone(const SubMission& step);
bool StartNextStep(Missions& missions);     // returns false if the current step isn't done, or is the last one
void StartNextMission(Missions& missions);  // after the last mission, sets all_clear instead

// Adapts the progress of a stored account to data tables that have changed since then.
void AdaptToTables(Missions& missions);

}  // namespace backend
