#pragma once
#include <cstdint>

namespace backend {

struct Account;
class GameServer;
struct Session;

// Each function registers the handlers for the messages about one subject. AddShopHandlers is defined in
// shop_handlers.cpp, and so on.
void AddLoginHandlers(GameServer& server);
void AddAccountHandlers(GameServer& server);
void AddBattleHandlers(GameServer& server);
void AddCardPackHandlers(GameServer& server);
void AddCollectionHandlers(GameServer& server);
void AddInvitationHandlers(GameServer& server);
void AddMailHandlers(GameServer& server);
void AddMissionHandlers(GameServer& server);
void AddModeHandlers(GameServer& server);
void AddProfileHandlers(GameServer& server);
void AddQuestHandlers(GameServer& server);
void AddSeasonHandlers(GameServer& server);
void AddShopHandlers(GameServer& server);

// Starts the unpacking of the card pack that the player has reserved as the next one, and tells the client. Does
// nothing while another card pack is being unpacked.
void StartReservedPackIfPossible(Session& session, Account& account, std::int64_t now);

// Begins the new season for a player who is online, and sends the changes to the client. Does nothing if the new season
// has already begun for this account.
void BeginSeasonForOnlinePlayer(GameServer& server, Session& session, Account& account);

}  // namespace backend
