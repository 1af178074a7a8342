#include "app/push_messaging_init.h"

#include "core/device_config_manager.h"
#include "engine/services.h"

COMPONENT(PushMessagingInit, Component) {}

void PushMessagingInit::OnStart() {
  // If OnStart is called again, the callback must not be registered twice, so it is removed first. It is static because
  // Remove would not recognise a new Action, even with the same code.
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
