#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// Updates the player's class, season pass, quests and guide mission after a change of the account. If `session` is not
// null, also sends the updates to the player. The server calls this after each change of an account, except while the
// player is in a battle.
void UpdateProgress(Account& account, Session* session);

int GoldInBox(const Account& account);  // how much gold the player can take from the season pass's box now

// Sets the player's class according to the number of trophies. Returns the new class minus the old one.
int UpdateClass(Account& account);

}  // namespace backend
