#pragma once
#include "backend/game/game_server.h"

namespace backend {

void SendNews(Session& session, std::int64_t now);

}  // namespace backend
