#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryBag = 9013000;  // needs no time: the tutorial opens it
constexpr int FreeLobby = 1 | 64;         // has a name, and is through with the tutorial

// What a player begins with; `tutorial`: the steps that are behind him, as the account counts them.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Tables may change while the server is down. What they lost gives way to what comes next, as its player could not even
// sign in with it, and what they gained is his, too.
void FollowTables(Account& account);

}  // namespace backend
