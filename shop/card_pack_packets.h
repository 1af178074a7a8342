#pragma once
#include <cstdint>

namespace NetworkVeltrane {

// Screens pass these request types to Network().PassGate, which prevents a second request before the answer.
struct C2S_User_CardPack_Open;
struct C2S_User_CardPack_ReserveOpen;

// If the pack is already unlocked, the server opens it. Otherwise, `without_advert` decides what the server does:
// 0: It opens the pack at once, because the player has watched an advert.
// 1: It begins to unlock the pack. But if this pack or another one is already being unlocked, it opens this pack at
//    once, and the player pays jewels.
void SendOpenCardPack(int slotID, std::uint8_t without_advert);
void SendReserveOpenCardPack(int slotID);

}  // namespace NetworkVeltrane
