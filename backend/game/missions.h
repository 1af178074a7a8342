#pragma once
#include "backend/game/account.h"

namespace backend {

// Guide missions lead new players through the game's features. They are done one after the other, and so are the steps
// of each mission. `GuideMission::subs` holds the steps of the mission up to the current step.
bool IsDone(const SubMission& step);
bool StartNextStep(GuideMission& mission);     // returns false if the current step isn't done, or is the last one
void StartNextMission(GuideMission& mission);  // after the last mission, sets all_clear instead

// Adapts the mission of a stored account to the data tables, which may have changed since the account was stored. The
// player's progress is kept. Call this after the start of the server.
void AdaptToTables(GuideMission& mission);

}  // namespace backend
