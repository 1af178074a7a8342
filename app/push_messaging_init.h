#pragma once
#include "engine/engine.h"

// Subscribes to push messages, and stores the device's push token, which is sent to the server at login.
class PushMessagingInit : public Component {
 public:
  std::string app;  // the name under which the push service knows this program; empty until the service is available

  void OnStart() override;
};
