#pragma once
#include "tests/journeys/tour.h"

namespace tests {

// Whether the battle must look the same after the player has left it and returned, if the server's clock stands still
// meanwhile. This is so while cards can be placed, and during fights, with two exceptions:
// - A player who leaves during a fight in the maze returns to the beginning of that fight.
// - If a unit was stunned while it walked, a returning player sees it in the cell to which it was going.
bool LooksSameAfterReturn();

// Runs the game until all movements have ended. Then returns the texts and pictures on the screen and the positions of
// all units, except for the parts that may look different after the player has left the battle and returned.
Snapshot ReadBattleScreen(Player& player);

}  // namespace tests
