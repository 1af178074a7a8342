#pragma once
#include <cstdint>

namespace NetworkVeltrane {

// Request types for Network().TryCloseGate<Request>(), which returns false while the same request is unanswered.
struct C2S_User_CardPack_Open;
struct C2S_User_CardPack_ReserveOpen;

// The first case that applies decides what the server does:
// - The pack is already unlocked: opens it.
// - `without_advert` is 0, because the player has watched an advert: opens the pack at once.
// - This pack or another one is being unlocked: opens this pack at once, and the player pays jewels.
// - Otherwise: begins to unlock the pack.
void SendOpenCardPack(int slotID, std::uint8_t without_advert);
void SendReserveOpenCardPack(int slotID);

}  // namespace NetworkVeltrane
