#pragma once
#include "battle_view/battle_manager.h"
#include "protocol/packet.h"

namespace filming {

// Shows a fight on a field. The constructor simulates the whole fight, as the server does. RunFrame then shows the
// events of the fight, as a client does.
class Stage {
 public:
  // The fight ends after at most `max_seconds`. `camera_json` describes a scene object that contains the camera.
  // `canvas_width` is the picture's width in the coordinates of the user interface. The greater it is, the smaller are
  // the health bars.
  Stage(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, float max_seconds,
      const std::string& camera_json, float canvas_width,
      const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap* traps = nullptr);

  const List<NetworkVeltrane::Packet>& events() const { return events_; }
  void RunFrame(float seconds);  // shows the events that are due, and runs a frame of the engine

 private:
  void ShowTraps(const NetworkVeltrane::S2C_Battle_Zone_Create_BattleTrap& traps) const;

  List<NetworkVeltrane::Packet> events_;
  size_t next_event_ = 0;
};

}  // namespace filming
