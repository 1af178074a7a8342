#pragma once
#include "backend/game/game_server.h"

namespace backend {

// Sends the lobby's news. `with_poster` adds an entry that is only a picture.
void SendNews(Session& session, bool with_poster, std::int64_t now);

}  // namespace backend
