#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Session;

// Stores each account's results of the last season, such as its rank, unless they are already stored.
void CloseSeason(AccountStore& accounts, std::int64_t now);

// Begins the new season for an account, and mails the rewards of the last season that the player has not taken. Call
// when the player is in the lobby or signs in. Returns false if the account has begun the season already.
bool BeginSeason(Account& account, std::int64_t now);
// Returns by how much BeginSeason has changed the number of each item. `before` and `after` are copies of the account
// from before and after the call.
List<Item> ChangesOfSeason(const Account& before, const Account& after);
void SendSeasonNotice(Session& session, const Account& account, std::int64_t now);

}  // namespace backend
