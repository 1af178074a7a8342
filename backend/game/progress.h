#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// Updates what follows from the account's other data: the class, the tiers of the season pass, and the progress of some
// quests and missions. Sends the changes to the player, unless `session` is null. The server calls this after each
// change of an account, but not while its player is in battle.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // how much gold the player can take from the season pass's box now

// Sets the class that belongs to the trophies. Returns by how much the class has risen; below 0 if it has fallen.
int UpdateClass(Account& account);

}  // namespace backend
