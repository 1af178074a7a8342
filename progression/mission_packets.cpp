// Guide missions, invitations, rankings and seasons.
#include "account/user_info_manager.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/progression_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendSubMissionReward(int SubMissionID) { Send<C2S_User_SubMissionReward_Get>(SubMissionID); }
void NetworkManager::SendMissionReward() { Send<C2S_User_MissionReward_Get>(UserInfoManager::Instance().MissionID); }
void NetworkManager::SendInviteSetFirend(const std::string& friendID) {
  Send<C2S_User_InviteFriend_SetFriend>(friendID);
}
void NetworkManager::SendInviteFriendReward(const std::string& friendID, int inviteRewardID) {
  Send<C2S_User_InviteFriend_GetReward>(friendID, inviteRewardID);
}
void NetworkManager::SendLoadRanking() { Send<C2S_User_Ranking_Load>(0); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddMissionHandlers() {}

}  // namespace NetworkVeltrane
