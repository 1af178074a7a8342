// Quests and daily rewards.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/quest_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

static std::uint8_t Slot(int slotID) { return static_cast<std::uint8_t>(slotID); }

void NetworkManager::SendGetCardPack() { Send<C2S_User_Quest_GetCardPack>(0); }
void NetworkManager::SendGetDailyReward(int slotID) { Send<C2S_User_Quest_GetDailyReward>(Slot(slotID)); }
void NetworkManager::SendGetQuestReward(int slotID) { Send<C2S_User_Quest_GetQuestReward>(Slot(slotID)); }
void NetworkManager::SendGetChangeQuest(int slotID) { Send<C2S_User_Quest_ChangeQuest>(Slot(slotID)); }
void NetworkManager::SendGetAddQuest(int slotID) { Send<C2S_User_Quest_AddQuest>(Slot(slotID)); }
void NetworkManager::SendGetRefreshQuest(int slotID) { SendGetAddQuest(slotID); }
void NetworkManager::SendGetUnlockSlot(int slotID) { Send<C2S_User_Quest_UnlockSlot>(Slot(slotID)); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddQuestHandlers() {}

}  // namespace NetworkVeltrane
