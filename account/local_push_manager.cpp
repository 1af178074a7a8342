#include "account/local_push_manager.h"

#include "engine/device.h"
#include "engine/services.h"

COMPONENT(LocalPushManager, Component) {}

using engine::LocalNotifications, engine::Services;

static constexpr const char* Group = "Quillmarch";
static constexpr int DefaultImportance = 3, BigText = 2;

void LocalPushManager::OnStart() {
  // Removes notifications that arrive while the game runs, since the player does not need them then.
  on_received_ = {this, [this](int id) { DeleteNotification(id); }};
  Services::LocalNotifications().Received.Add(on_received_);
  Services::LocalNotifications().CancelDisplayed();
}

void LocalPushManager::OnDestroyed() { Services::LocalNotifications().Received.Remove(on_received_); }

void LocalPushManager::CreateNotification(
    const std::string& channel_id, const std::string& title, const std::string& text, TimeSpan delay, int id) {
  LocalNotifications& service = Services::LocalNotifications();
  service.Register({channel_id, Group, "Quillmarch notifications", DefaultImportance});
  const double fire_time = engine::Device::UnixTime() + delay.TotalSeconds();
  service.Send({title, text, "icon_0", Group, BigText, fire_time}, channel_id, id);
}

void LocalPushManager::DeleteNotification(int id) {
  if (Services::LocalNotifications().Initialize()) Services::LocalNotifications().Cancel(id);
}

void LocalPushManager::DeleteAll() {
  Services::LocalNotifications().CancelAll();
  Services::LocalNotifications().CancelScheduled();
}
