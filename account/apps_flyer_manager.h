#pragma once
#include "core/singleton_mono.h"

// Attribution: which events, and which link, brought the player.
class AppsFlyerManager : public CSingletonMono<AppsFlyerManager> {
 public:
  void Initialize() {}
  void SendAFEvent(const std::string& /*EventName*/, const Members<std::string>& /*EventValues*/ = {}) {}
};
