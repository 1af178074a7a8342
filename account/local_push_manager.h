#pragma once
#include "core/date_time.h"
#include "core/singleton_mono.h"

// Notifications that the device shows while the game is closed.
class LocalPushManager : public CSingletonMono<LocalPushManager> {
 public:
  // Shows a notification after `delay`. Any earlier notification with the same id is removed.
  void CreateNotification(
      const std::string& channel_id, const std::string& title, const std::string& text, TimeSpan delay, int id);
  void DeleteNotification(int id);
  void DeleteAll();
  // Placeholders for platforms on which the id of a notification is a text. The game runs on none of them at present.
  void CreateNotification(const std::string&, const std::string&, const std::string&, TimeSpan, const std::string&) {}
  void DeleteNotification(const std::string&) {}

  void OnStart() override;
  void OnDestroyed() override;

 private:
  Action<int> on_received_;
};
