#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// Updates everything that depends on trophies and points: the class, the season pass's tiers, and quests for reaching a
// class. Called for each account that may have changed, but not while its player is in battle. Sends the changes to the
// player, unless `session` is null.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // gold in the season pass's box that can be taken now

// Sets the class that belongs to the trophies. Returns by how much it changed, up or down.
int UpdateClass(Account& account);

}  // namespace backend
