#pragma once
#include "battle_view/battle_manager.h"
#include "protocol/packet.h"

namespace filming {

// A fight that is decided first, and then played with its figures on a field, as clients play what a server tells them.
class Stage {
 public:
  // The view is the JSON of an object with a camera; what floats over the field is arranged for a screen that wide.
  Stage(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, float limit, const std::string& view,
      float screen_width, const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap* traps = nullptr);

  const List<NetworkVeltrane::Packet>& events() const { return events_; }
  void RunFrame(float seconds);

 private:
  void LayTraps(const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap& traps) const;

  List<NetworkVeltrane::Packet> events_;
  size_t next_ = 0;
};

}  // namespace filming
