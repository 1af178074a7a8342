#include "net/packet_handler.h"

namespace NetworkVeltrane {

void PacketHandler::InitHandler() {
  AddClockHandlers();
  AddLoginHandlers();
  AddAccountHandlers();
  AddNoticeHandlers();
  AddMatchingHandlers();
  AddBattleHandlers();
  AddFightHandlers();
  AddProfileHandlers();
  AddCollectionHandlers();
  AddCardPackHandlers();
  AddShopHandlers();
  AddQuestHandlers();
  AddSeasonHandlers();
  AddModeHandlers();
  AddMissionHandlers();
  AddMailHandlers();
}

bool PacketHandler::DoAction(const Packet& packet) const {
  const auto found = ActionMap.find(packet.Id());
  if (found == ActionMap.end()) return false;
  if (!found->second.handler(packet)) return engine::LogError("damaged: " + Describe(packet)), false;
  if (found->second.also) found->second.also(packet);
  return true;
}

}  // namespace NetworkVeltrane
