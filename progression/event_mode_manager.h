#pragma once
#include "core/singleton_mono.h"

// The event modes that are open.
class EventModeManager : public CSingletonMono<EventModeManager> {
 public:
  void Initialize() {}
};
