#pragma once
#include <cstdint>

namespace NetworkVeltrane {

struct C2S_User_CardPack_Open;  // for Network().CanBeginRequest<Type>()

// Asks the server to unlock or open the pack in this slot. `without_advert` is 0 if the player has watched an advert
// for the pack, and 1 otherwise. The server applies the first of these rules whose condition is true:
// - If the pack is already unlocked, the server opens it.
// - If the player has watched an advert, the server opens the pack at once.
// - If this pack or another one is being unlocked, the server opens this pack at once, and the player pays jewels.
// - In all other cases, the server begins to unlock the pack.
void SendOpenCardPack(int slot_id, std::uint8_t without_advert);
void SendReserveOpenCardPack(int slot_id);

}  // namespace NetworkVeltrane
