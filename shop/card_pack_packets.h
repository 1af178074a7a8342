#pragma once
#include <cstdint>

namespace NetworkVeltrane {

struct C2S_User_CardPack_Open;  // for callers that check whether an answer is pending (NetworkManager::PassGate)
struct C2S_User_CardPack_ReserveOpen;

// The server opens the pack if it has been unlocked. If not, `UseCash` decides:
// 1: the server begins to unlock the pack or, if a pack is already being unlocked, opens this one at once for jewels;
// 0: the server opens the pack at once, since the player has watched an advert.
void SendOpenCardPack(int slotID, std::uint8_t UseCash);
void SendReserveOpenCardPack(int slotID);

}  // namespace NetworkVeltrane
