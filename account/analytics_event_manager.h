#pragma once
#include "core/singleton_mono.h"
#include "protocol/enums.h"

// What analytics hears of the player's way through the game.
class AnalyticsEventManager : public CSingletonMono<AnalyticsEventManager> {
 public:
  bool EnableSendEvent = false;
  std::string UserID;

  void SendAE_Login() {}
  void SendAE_SignUp(AuthType) {}
  void SetLoginTypeProperty(AuthType) {}
};
