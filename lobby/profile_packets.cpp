// Profiles, names and the battles of the past.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/profile_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendUserProfileLoad(int UAID, int ShardID) { Send<C2S_User_Profile_Load>(UAID, ShardID); }
void NetworkManager::SendUserPreferCardID(int CardID) { Send<C2S_User_PreferCard_Change>(CardID); }
void NetworkManager::SendChangeNickname(const std::string& nickname) { Send<C2S_User_Nickname_Change>(nickname); }
void NetworkManager::SendBattleRecordLoad() { Send<C2S_User_BattleRecord_Load>(0); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddProfileHandlers() {}

}  // namespace NetworkVeltrane
