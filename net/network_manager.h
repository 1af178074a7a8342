#pragma once
#include "battle/battle_zone_type.h"
#include "core/singleton_mono.h"

namespace NetworkVeltrane {

// The front of the network: what requests need to know, and the way they leave.
class NetworkManager : public CSingletonMono<NetworkManager> {
 public:
  ::BattleZoneType BattleZoneType{};
  int BattleMapID = 0;

  void InitOnce() {}
  void DisconnectLoginServer() {}
  void DisconnectBattleServer() {}
  void SendRequestNowServerTime() {}
};

}  // namespace NetworkVeltrane
