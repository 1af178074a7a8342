#pragma once
#include "backend/game/account.h"
#include "protocol/enums.h"

namespace backend {

// The card pack that players get for winning the tutorial's first battle. Unlike most packs, it has no waiting time.
constexpr int FirstVictoryPack = 9013000;
// For Account::tutorial: the player has a name, and has finished the tutorial.
constexpr int TutorialDone = static_cast<int>(TutorialID::CreateNicName) | static_cast<int>(TutorialID::EndTutorial);

// Gives the account all that a new player has. `tutorial` has a bit for each tutorial step that counts as finished,
// like Account::tutorial.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

// Updates a stored account after changes of the data tables. Removes or replaces what the tables no longer contain,
// such as quests and offers, and adds new kinds of tickets and masteries.
void AdaptToTables(Account& account);

}  // namespace backend
