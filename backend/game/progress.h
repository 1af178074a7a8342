#pragma once
#include "backend/game/account.h"

namespace backend {

struct Session;

// What follows from trophies, points, experience and cards, wherever they came from. It is asked for each account that
// a request may have changed, and tells its player, whose session is null while he isn't connected.
void FollowGains(Account& account, Session* session);

int GoldInBox(const Account& account);  // of the season pass, that can be taken now

// The class goes up and down with the trophies; by how much it changed.
int FollowTrophies(Account& account);

}  // namespace backend
