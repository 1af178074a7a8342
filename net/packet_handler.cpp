#include "net/packet_handler.h"

namespace NetworkVeltrane {

void PacketHandler::InitHandler() {
  AddClockHandlers();
  AddLoginHandlers();
  AddMatchingHandlers();
  AddAccountHandlers();
  AddLobbyHandlers();
  AddFightHandlers();
}

bool PacketHandler::DoAction(const Packet& packet) const {
  const auto found = ActionMap.find(packet.Id());
  if (found == ActionMap.end()) return false;
  if (!found->second.handler(packet)) return engine::LogError("damaged: " + Describe(packet)), false;
  if (found->second.also) found->second.also(packet);
  return true;
}

}  // namespace NetworkVeltrane
