#pragma once
#include "backend/game/game_server.h"

namespace backend {

void SendNews(Session& session, bool poster, std::int64_t now);

}  // namespace backend
