#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// Updates the player's class, season pass, quests and guide mission after a change of the account. Sends the updates to
// the player, unless `session` is null. The server calls this after each change, except during the player's battles.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // how much gold the player can take from the season pass's box now

// Sets the class that belongs to the trophies. Returns by how much the class has risen; below 0 if it has fallen.
int UpdateClass(Account& account);

}  // namespace backend
