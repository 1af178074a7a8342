#pragma once
#include "backend/game/account_store.h"

namespace backend {

struct Events;

// Creates accounts without players, to fill the rankings.
void AddCrowd(AccountStore& accounts, int count, const Events& events, std::int64_t now);

}  // namespace backend
