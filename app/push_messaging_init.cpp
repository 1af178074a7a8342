#include "app/push_messaging_init.h"

#include "core/device_config_manager.h"
#include "engine/services.h"

COMPONENT(PushMessagingInit, Component) {}

void PushMessagingInit::OnStart() {
  // Without Remove, each call of OnStart would register the callback once more. Remove only finds the same object, so
  // the callback is static.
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
