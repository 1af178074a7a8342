#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Events;

// Creates `count` accounts that belong to no player, so that the rankings are not empty.
void AddFakeAccounts(AccountStore& accounts, int count, const Events& events, std::int64_t now);

}  // namespace backend
