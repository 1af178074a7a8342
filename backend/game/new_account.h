#pragma once
#include "backend/game/account.h"

namespace backend {

constexpr int FirstVictoryPack = 9013000;  // for winning the tutorial's first battle; opens without waiting
constexpr int TutorialDone = 1 | 64;       // steps of Account::tutorial: has a name, and has finished the tutorial

// Gives the account all that a new player has. `tutorial` contains the tutorial steps that count as finished, as in
// Account::tutorial.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Adapts a stored account's missions, quests, card packs, offers, mails, tickets and masteries to the current data
// tables.
void AdaptToTables(Account& account);

}  // namespace backend
