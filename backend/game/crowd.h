#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Events;

// Accounts of players who never come, for rankings to look at.
void AddCrowd(AccountStore& accounts, int number, const Events& events, std::int64_t now);

}  // namespace backend
