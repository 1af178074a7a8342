#pragma once
#include "core/date_time.h"
#include "core/singleton_mono.h"

// Notices that the device shows while the game is closed.
class LocalPushManager : public CSingletonMono<LocalPushManager> {
 public:
  // Replaces the one that was scheduled with that id.
  void CreateNotification(
      const std::string& channelId, const std::string& title, const std::string& text, TimeSpan delay, int id);
  void DeleteNotification(int id);
  // Systems that name their notices by texts are not served.
  void CreateNotification(const std::string&, const std::string&, const std::string&, TimeSpan, const std::string&) {}
  void DeleteNotification(const std::string&) {}
  void DeleteAll();

  void OnStart() override;
  void OnDestroyed() override;

 private:
  Action<int> received_;
};
