// Event modes, the maze and co-op, as far as the lobby deals with them.
#include "account/user_info_manager.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/event_mode_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendAIEventModeGetReward(int AIEventModeID) {
  Send<C2S_User_AIEventMode_GetReward>(AIEventModeID);
}
void NetworkManager::SendDeathMatchRankingLoad(bool IsEnter) { Send<C2S_User_DeathMatchRanking_Load>(IsEnter); }
void NetworkManager::SendMazeThemeChange() { Send<C2S_User_MazeTheme_Change>(UserInfoManager::Instance().MazeThemeID); }
void NetworkManager::SendMazeThemeChangeCountCharge() { Send<C2S_User_MazeTheme_CountCharge>(0); }
void NetworkManager::SendMazeMonsterKill() { Send<C2S_User_MazeMonster_Kill>(0); }
void NetworkManager::SendRequestCoopReward() { Send<C2S_User_Coop_Reward_Update>(0); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddModeHandlers() {}

}  // namespace NetworkVeltrane
