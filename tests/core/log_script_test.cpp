#include "core/log_script.h"

#include "engine/device.h"
#include "tests/support.h"

TEST(LogScript, ShowsLinesWithTheirTimeUntilTheLogIsCleared) {
  constexpr int Midnight = 1'700'000'000 - 1'700'000'000 % 86400;
  engine::Device::SetUnixTime(Midnight + 14 * 3600 + 5 * 60 + 9, 0);
  const tests::Scene scene(
      R"({"name": "log", "components": {"LogScript": {"scrollLog": "scroll", "logView": "scroll/text"}},
                               "children": [{"name": "scroll", "active": false, "children": [{"name": "text", "components": {"Label": {}}}]}]})");
  tests::RunFrames(1, 0);
  auto& log = *scene->Get<LogScript>();
  log.Log("net", "up {0}");  // the log must show {0} unchanged
  log.Log("down");
  // The log shows the hours from 1 to 12, so 14:05 becomes 02:05.
  EXPECT_EQ(*log.logText->text, "\n[02:05:09]::[net]: up {0}\n[02:05:09]::down");
  log.ShowHideLog();
  EXPECT_TRUE(scene.At("scroll").active());
  log.ClearLog();
  EXPECT_EQ(*log.logText->text, "");
}
