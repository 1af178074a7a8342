#pragma once
#include "backend/game/account.h"

namespace backend {

// What a player begins with; `tutorial`: the steps that are behind him, as the account counts them.
void FillNewAccount(Account& account, std::int64_t now, int tutorial);

}  // namespace backend
