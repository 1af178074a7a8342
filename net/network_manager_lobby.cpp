// What the lobby asks for to show it.
#include "net/request.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"

namespace NetworkVeltrane {

void NetworkManager::SendUserProfileLoad(int UAID, int ShardID) { Send<C2S_User_Profile_Load>(UAID, ShardID); }
void NetworkManager::SendBattleRecordLoad() { Send<C2S_User_BattleRecord_Load>(0); }
void NetworkManager::SendLoadRanking() { Send<C2S_User_Ranking_Load>(0); }

}  // namespace NetworkVeltrane
