#pragma once
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
#include "account/user_item_info.h"
#include "account/user_post_info.h"
#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "engine/services_stand_ins.h"
#include "tests/content.h"
#include "tests/net/network_fixture.h"

namespace tests {

// A client that has loaded the data tables, but has not received an account yet. The stand-ins for external services
// record all calls.
struct AccountTest : NetworkTest {
  // ITEMDATA ids.
  static constexpr int Gold = 1, Jewels = 2, BoughtJewels = 3, MasteryPoints = 14, Trophies = 21, SeasonPass = 204;

  static DeviceConfigManager& device_config() { return DeviceConfigManager::Instance(); }

  void SetUp() override {
    NetworkTest::SetUp();
    VeltraneApp::Instance().UseLanguageType = SystemLanguage::English;
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    Sounds().InitSoundManager();
    AnalyticsEventManager::Instance().EnableSendEvent = true;
    AppsFlyerManager::Instance().Initialize();
    TakeServiceCalls();  // drops the calls that the lines above have caused
  }

  // Returns the calls that were recorded since the previous TakeServiceCalls, except those that only write log lines.
  static List<std::string> TakeServiceCalls() {
    List<std::string> events = std::exchange(engine::StandIns::Instance().calls, {});
    std::erase_if(events, [](const std::string& event) { return event.starts_with("Attribution log"); });
    return events;
  }

  PackedContent content;  // lets the client find the data tables
};

}  // namespace tests
