#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Session;

// Stores the results of the season that has ended last, unless that was done before.
void CloseSeason(AccountStore& accounts, std::int64_t now);

// Begins the new season for an account, when its player is in the lobby or signs in. Rewards of the last season that
// were not taken come by mail, trophies are cut to MaxTrophiesAtSeasonStart, and the season pass and events start over.
// Returns false if the account has begun the season already.
bool BeginSeason(Account& account, std::int64_t now);
List<Item> ChangesOfSeason(const Account& before, const Account& after);  // changes of the account's items
void SendSeasonNotice(Session& session, const Account& account, std::int64_t now);

}  // namespace backend
