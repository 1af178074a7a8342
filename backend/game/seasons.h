#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Session;

// When a season is over, its ranking is kept, once for all.
void CloseSeason(AccountStore& accounts, std::int64_t now);

// An account begins the new season when its player is in the lobby or comes back: what he left behind in the last one
// goes into his mail box, and he climbs anew. False when he is in it already.
bool BeginSeason(Account& account, std::int64_t now);
List<Item> ChangesOfSeason(const Account& before, const Account& after);  // of his items
void TellOfSeason(Session& session, const Account& account, std::int64_t now);

}  // namespace backend
