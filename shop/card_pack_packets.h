#pragma once
#include <cstdint>

namespace NetworkVeltrane {

struct C2S_User_CardPack_Open;  // screens ask for the gates of these
struct C2S_User_CardPack_ReserveOpen;

void SendOpenCardPack(int slotID, std::uint8_t UseCash);
void SendReserveOpenCardPack(int slotID);

}  // namespace NetworkVeltrane
