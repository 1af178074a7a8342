#pragma once
// Guide missions lead new players through the game's features. They are done one after the other, and so are the steps
// of each mission. `GuideMission::subs` holds the steps of the mission up to the current step.
#include "backend/game/account.h"

namespace backend {

bool IsDone(const SubMission& step);
bool StartNextStep(GuideMission& mission);     // returns false if the current step isn't done, or is the last one
void StartNextMission(GuideMission& mission);  // after the last mission, sets all_clear instead

// Adapts the mission of a stored account to the data tables, which may have changed since the account was stored. Keeps
// the player's progress. Called for each stored account when the server starts.
void AdaptToTables(GuideMission& mission);

}  // namespace backend
