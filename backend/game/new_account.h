#pragma once
#include "backend/game/account.h"

namespace backend {

// What a player begins with.
void FillNewAccount(Account& account, std::int64_t now);

}  // namespace backend
