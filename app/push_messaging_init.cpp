#include "app/push_messaging_init.h"

#include "core/device_config_manager.h"
#include "engine/services.h"

COMPONENT(PushMessagingInit, Component) {}

void PushMessagingInit::OnStart() {
  // Static, so that it outlives this component's scene: the token may be renewed at any time.
  static const Action<std::string> keep = [](std::string token) {
    DeviceConfigManager::Instance().SetString("FCM_TOKEN", token);
  };
  engine::PushService& push = engine::Services::Push();
  push.TokenReceived.Remove(keep);
  push.TokenReceived.Add(keep);
  // Messages that arrive while the game runs are ignored.
  push.CheckAvailable({this, [this, &push](std::string status) {
    if (status != engine::PushService::Available) return engine::LogError("push messages are off: " + status);
    app = push.DefaultApplication();
    push.Subscribe("ALL");
  }});
}
