#pragma once
#include "backend/game/account.h"

namespace backend {

// The guide's missions follow each other, and so do the steps of each. A player has all of them up to where he is.
bool IsDone(const SubMission& step);
bool StartNextStep(Missions& missions);     // if there is one, and he is through with the last
void StartNextMission(Missions& missions);  // behind the last one all is clear, and that stays in sight

// Goes on where the player was, in what the tables hold by now.
void FollowTables(Missions& missions);

}  // namespace backend
