#pragma once
#include "engine/engine.h"
#include "progression/event_mode_manager.h"

class EventModePanel : public Component {
 public:
  void RefreshEventModeUI() {}
  void RefreshEventModeTicketInfo() {}
  Vector3 GetEventModeItemPosition(EventModeType) const { return engine::WorldPosition(object()); }
};
