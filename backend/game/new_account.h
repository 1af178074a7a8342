#pragma once
#include "backend/game/account.h"

namespace backend {

// The card pack for winning the tutorial's first battle. Unpacking it takes no time.
constexpr int FirstVictoryPack = 9013000;
// Bits of Account::tutorial: 1 for having a name, and 64 for having finished the tutorial.
constexpr int TutorialDone = 1 | 64;

// Gives the account all that a new player has. `tutorial` contains the tutorial steps that count as finished, as in
// Account::tutorial.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Adapts a stored account's missions, quests, card packs, offers, mails, tickets and masteries to the current data
// tables.
void AdaptToTables(Account& account);

}  // namespace backend
