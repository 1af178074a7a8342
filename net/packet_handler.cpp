#include "net/packet_handler.h"

#include "net/session_manager.h"

namespace NetworkVeltrane {

void PacketHandler::InitHandler() {
  AddClockHandlers();
  AddLoginHandlers();
  AddLoadingHandlers();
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
  AddInviteHandlers();
  AddMailHandlers();
  AddRankingHandlers();
}

bool PacketHandler::DoAction(const Packet& packet) const {
  const auto found = ActionMap.find(packet.Id());
  if (found == ActionMap.end()) return false;
  const auto& [handler, after_handler, _, awaited] = found->second;
  if (awaited) SessionManager::Instance().StopAnswerTimeout();
  try {
    if (!handler(packet)) {
      engine::LogError("damaged: " + Describe(packet));
      if (awaited) SessionManager::Instance().Login.Disconnect();
      return false;
    }
    if (after_handler) after_handler(packet);
  } catch (const std::exception& fault) {
    throw std::runtime_error(Describe(packet) + ": " + fault.what());
  }
  return true;
}

}  // namespace NetworkVeltrane
