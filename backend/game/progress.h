#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// The server calls this after each change of an account, except while its player is in a battle. Updates what follows
// from the change, such as the player's class. Sends the updates to the player, unless `session` is null.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // how much gold the player can take from the season pass's box now

// Sets the class that belongs to the trophies. Returns by how much the class has risen; below 0 if it has fallen.
int UpdateClass(Account& account);

}  // namespace backend
