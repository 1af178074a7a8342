#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// Updates everything that depends on trophies and season pass points: the class, the tiers of the pass, and quests for
// reaching a class. Also counts opened card packs for quests and missions, and maze stages that were cleared before a
// mission asked for them. Called for each account that may have changed, but not while its player is in battle. Sends
// the changes to the player, unless `session` is null.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // how much gold the player can take from the season pass's box now

// Sets the class that belongs to the trophies. Returns by how much the class has risen; below 0 if it has fallen.
int UpdateClass(Account& account);

}  // namespace backend
