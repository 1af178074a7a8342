#pragma once
#include <cstdint>

namespace NetworkVeltrane {

struct C2S_User_CardPack_Open;  // declared here for callers of PassGate and IsGateOpen
struct C2S_User_CardPack_ReserveOpen;

void SendOpenCardPack(int slotID, std::uint8_t UseCash);
void SendReserveOpenCardPack(int slotID);

}  // namespace NetworkVeltrane
