#pragma once
#include "backend/game/game_server.h"

namespace backend {

// Sends the client the news that the lobby shows. `with_poster` adds an entry that consists only of a picture.
void SendNews(Session& session, bool with_poster, std::int64_t now);

}  // namespace backend
