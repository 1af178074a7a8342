#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryPack = 9013000;  // for winning the tutorial's first battle; opens without waiting
constexpr int TutorialDone = 1 | 64;       // steps of Account::tutorial: has a name, and has finished the tutorial

// Gives the account all that a new player has. `tutorial` is the new value of Account::tutorial: the steps that the
// player need not do.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Adapts a stored account to the current data tables: replaces missions, quests, card packs and offers that no longer
// exist, removes such items from mails, and adds new kinds of tickets and masteries.
void AdaptToTables(Account& account);

}  // namespace backend
