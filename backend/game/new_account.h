#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryPack = 9013000;  // for winning the tutorial's first battle; opens without waiting
constexpr int TutorialDone = 1 | 64;       // steps of Account::tutorial: has a name, and has finished the tutorial

// Gives the account all that a new player has. `tutorial` is the new value of Account::tutorial: the steps that the
// player need not do.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Call after the start of the server: the data tables may have changed since the account was stored. Replaces things
// that the tables no longer contain, since the player could not sign in with them, and removes such items from mails.
// Adds new kinds of tickets and masteries.
void AdaptToTables(Account& account);

}  // namespace backend
