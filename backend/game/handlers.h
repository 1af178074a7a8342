#pragma once

namespace backend {

class GameServer;

// Each family of messages has a file of its own.
void AddLoginHandlers(GameServer& server);
void AddAccountHandlers(GameServer& server);

}  // namespace backend
