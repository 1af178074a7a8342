// Card packs: unpacking, opening and the queue.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/collection_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendOpenCardPack(int slotID, std::uint8_t UseCash) {
  Send<C2S_User_CardPack_Open>(static_cast<std::uint8_t>(slotID), UseCash);
}
void NetworkManager::SendReserveOpenCardPack(int slotID) {
  Send<C2S_User_CardPack_ReserveOpen>(static_cast<std::uint8_t>(slotID));
}

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddCardPackHandlers() {}

}  // namespace NetworkVeltrane
