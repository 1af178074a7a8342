#pragma once
#include "backend/game/account_store.h"

namespace backend {

// Accounts of players who never come, for rankings to look at.
void AddCrowd(AccountStore& accounts, int number, std::int64_t now);

}  // namespace backend
