#pragma once
#include "battle_view/battle_manager.h"
#include "protocol/packet.h"

namespace filming {

// Computes a fight, and then shows it with figures on a field, as clients do with the events from a server.
class Stage {
 public:
  // `view` is the JSON of an object with a camera. Bars and numbers over the field are laid out for `screen_width`.
  // The fight ends after `limit` seconds.
  Stage(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, float limit, const std::string& view,
      float screen_width, const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap* traps = nullptr);

  const List<NetworkVeltrane::Packet>& events() const { return events_; }
  void RunFrame(float seconds);

 private:
  void PlaceTraps(const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap& traps) const;

  List<NetworkVeltrane::Packet> events_;
  size_t next_event_ = 0;
};

}  // namespace filming
