#pragma once
#include "backend/game/account.h"

namespace backend {

// Guide missions lead new players through the game's features. They are done one after the other, and so are the steps
// of each mission. `GuideMission::subs` holds the steps of the mission up to the current step.
bool IsDone(const SubMission& step);
bool StartNextStep(GuideMission& mission);     // returns false if the current step isn't done, or is the last one
void StartNextMission(GuideMission& mission);  // after the last mission, sets all_clear instead

// Call after the start of the server: the data tables may have changed since the account was stored. Players keep the
// progress that they have made.
void AdaptToTables(GuideMission& mission);

}  // namespace backend
