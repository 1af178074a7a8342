#pragma once
#include "core/singleton_mono.h"

// What analytics hears of the player's way through the game.
class AnalyticsEventManager : public CSingletonMono<AnalyticsEventManager> {
 public:
  bool EnableSendEvent = false;
  std::string UserID;
};
