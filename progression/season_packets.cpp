// The season pass and the rewards of the classes.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/quest_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendCollrectRewardGet(int ID) { Send<C2S_User_CollectReward_Get>(CollectType::Trophy, ID); }
void NetworkManager::SendSeasonPassUnlock() { Send<C2S_User_SeasonPass_Unlock>(0); }
void NetworkManager::SendSeasonPassGet(int tier, bool free, bool reward) {
  Send<C2S_User_SeasonPass_Get>(tier, std::uint8_t{reward}, std::uint8_t{free});
}
void NetworkManager::SendSeasonPassGetGold() { Send<C2S_User_SeasonPass_GetGold>(0); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddSeasonHandlers() {}

}  // namespace NetworkVeltrane
