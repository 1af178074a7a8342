#pragma once
#include "backend/game/account.h"

namespace backend {

// The guide's missions come one after the other, and so do the steps of each. `Missions::subs` holds the steps of the
// current mission, up to the current one.
bool IsDone(const SubMission& step);
bool StartNextStep(Missions& missions);     // returns false if the current step isn't done, or was the last one
void StartNextMission(Missions& missions);  // after the last mission, sets all_clear instead

// Adapts the player's progress to data tables that have changed since it was stored.
void AdaptToTables(Missions& missions);

}  // namespace backend
