#pragma once
#include "engine/engine.h"

// Starts push messages, and keeps the device's token for the login to send.
class PushMessagingInit : public Component {
 public:
  std::string app;  // the service's default application, once it is available

  void OnStart() override;
};
