#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryBag = 9013000;  // opens without waiting, since the tutorial opens it
constexpr int FreeLobby = 1 | 64;         // tutorial steps: has a name, and has finished the tutorial

// Sets what a player begins with. `tutorial` holds the steps that are done already, as in Account::tutorial.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Adapts an account to tables that have changed while the server was down. What they no longer hold is replaced, since
// the player could not even sign in with it; what is new is added.
void FollowTables(Account& account);

}  // namespace backend
