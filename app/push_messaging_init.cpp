#include "app/push_messaging_init.h"

#include "core/device_config_manager.h"
#include "engine/services.h"

COMPONENT(PushMessagingInit, Component) {}

void PushMessagingInit::OnStart() {
  // Static, so that all calls of OnStart use the same callback. Each call removes the callback before adding it, so
  // that it is never registered twice.
  static const Action<std::string> store_token = [](std::string token) {
    DeviceConfigManager::Instance().SetString("FCM_TOKEN", token);
  };
  engine::PushService& push = engine::Services::Push();
  push.TokenReceived.Remove(store_token);
  push.TokenReceived.Add(store_token);
  push.CheckAvailable({this, [this, &push](std::string status) {
    if (status != engine::PushService::Available) {
      engine::LogError("push messages are off: " + status);
      return;
    }
    app = push.DefaultApplication();
    push.Subscribe("ALL");
  }});
}
