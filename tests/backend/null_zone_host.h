#pragma once
#include "backend/game/battle_zone.h"

namespace tests {

// For battles without clients and accounts: messages and rewards are dropped.
struct NullZoneHost : backend::ZoneHost {
  void Deliver(int, const NetworkVeltrane::Packet&) override {}
  backend::Winnings Credit(backend::BattleZone&, const backend::ZonePlayer&) override { return {}; }
};

}  // namespace tests
