#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Session;

// Stores the results that each account had in the season that ended last, such as its rank. Skips accounts whose
// results are already stored. Called when a season ends, and when the server starts.
void CloseSeason(AccountStore& accounts, std::int64_t now);

// Begins the new season for an account. Puts the rewards of the previous season that the player has not taken into the
// player's mail box. Call this when the player signs in or is in the lobby. Returns false if the new season has already
// begun for the account.
bool BeginSeason(Account& account, std::int64_t now);
// Compares copies of an account from before and after the call of BeginSeason, and returns the changes of its items.
List<Item> ChangesOfSeason(const Account& before, const Account& after);
void SendSeasonNotice(Session& session, const Account& account, std::int64_t now);

}  // namespace backend
