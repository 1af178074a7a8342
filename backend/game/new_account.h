#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryBag = 9013000;  // opens without waiting, since the tutorial opens it
constexpr int TutorialDone = 1 | 64;      // the steps of a player who has a name and has finished the tutorial

// Gives the account all that a new player has. `tutorial` holds the steps that are done already, as in
// Account::tutorial.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Adapts an account to data tables that have changed while the server was down. Replaces things that the tables no
// longer contain, since the player could not even sign in with them, and adds new kinds of tickets and masteries.
void AdaptToTables(Account& account);

}  // namespace backend
