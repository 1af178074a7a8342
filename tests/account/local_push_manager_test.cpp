#include "account/local_push_manager.h"

#include "engine/device.h"
#include "engine/services_stand_ins.h"
#include "tests/support.h"

using engine::Services, engine::StandIns;

TEST(LocalPushManager, ANotificationIsScheduledReplacedAndDeleted) {
  StandIns::Reset();
  engine::Device::SetUnixTime(1'000'000);
  LocalPushManager& manager = LocalPushManager::Instance();
  tests::RunFrames(1);
  auto& scheduled = StandIns::Instance().notifications;  // the keys are the ids of the notifications
  manager.CreateNotification("CardPackSlot", "first", "text", TimeSpan::FromSeconds(60), 1);
  manager.CreateNotification("CardPackSlot", "second", "text", TimeSpan::FromSeconds(90.5), 1);
  ASSERT_EQ(scheduled.size(), 1);
  EXPECT_EQ(scheduled[1].title, "second");
  EXPECT_EQ(scheduled[1].fire_time, engine::Device::UnixTime() + 90.5);

  StandIns::Instance().notifications_work = false;
  manager.DeleteNotification(1);
  EXPECT_EQ(scheduled.size(), 1);
  StandIns::Instance().notifications_work = true;
  // A notification that arrives while the game runs must be deleted, since the player doesn't need it then.
  Services::LocalNotifications().Received(1);
  EXPECT_TRUE(scheduled.empty());

  manager.CreateNotification("CardPackSlot", "third", "text", TimeSpan::FromSeconds(60), 1);
  manager.DeleteAll();
  EXPECT_TRUE(scheduled.empty());
  LocalPushManager::Reset();
  tests::RunFrames(1);
}
