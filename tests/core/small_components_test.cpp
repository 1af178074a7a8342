#include "app/push_messaging_init.h"
#include "core/device_config_manager.h"
#include "core/flow_ui.h"
#include "core/glitch_control.h"
#include "engine/random.h"
#include "engine/services_stand_ins.h"
#include "tests/support.h"

using engine::Random, engine::StandIns;
using tests::RunFrames, tests::Scene;

TEST(GlitchControlTest, FlickersByChanceAndRestoresTheGlow) {
  Random::Seed(5);
  for (const float chance : {0.f, 0.1f, 1.f}) {
    Scene scene(
        R"({"name": "hologram", "components": {"Picture": {"material": {"_GlowIntensity": 2}}, "GlitchControl": {}}})");
    scene->Get<GlitchControl>()->glitchChance = chance;
    const auto& picture = *scene->Get<Picture>();
    const auto glitching = [&] { return picture.Material("_GlitchIntensity") > 0; };
    int glitches = 0;
    for (int frame = 0; frame < 10'000; ++frame) {
      const bool was_glitching = glitching();
      RunFrames(1, 0.01f);
      glitches += glitching() && !was_glitching;
      const float glow = picture.Material("_GlowIntensity");
      if (glitching())
        EXPECT_TRUE(glow >= 0.28f && glow <= 0.88f) << glow;
      else
        EXPECT_EQ(glow, 2);
    }
    // `chance` is the probability that a glitch of about 0.08 seconds follows a pause of 0.1 seconds. 100 seconds have
    // passed. With a chance of 1, there are about 100 / (0.1 + 0.08) = 550 glitches. With a chance of 0.1, there are
    // ten pauses for each glitch, so there are about 100 / (1 + 0.08) = 92 glitches.
    if (chance == 0)
      EXPECT_EQ(glitches, 0);
    else
      EXPECT_NEAR(glitches, chance < 1 ? 92 : 550, chance < 1 ? 30 : 25);

    // If the object is hidden during a glitch, the glow is restored, too.
    for (int i = 0; i < 20 && !glitching() && chance == 1; ++i) RunFrames(1, 0.01f);
    scene->SetActive(false);
    EXPECT_EQ(picture.Material("_GlowIntensity"), 2);
    scene->SetActive(true);
    RunFrames(1, 0.01f);
    if (chance == 1) EXPECT_TRUE(glitching());
  }
}

TEST(FlowUITest, ScrollsContentThatIsWiderThanItsFrame) {
  struct Case {
    int width;
    float start_x, x_after_six_seconds;
  };
  for (const Case& test_case : {Case{60, 20, 20}, Case{100, 0, 0}, Case{200, 0, -100}}) {
    Scene scene(
        R"({"name": "frame", "components": {"Rectangle": {}, "FlowUI": {"parentRect": ".", "myRect": "content"}},
                    "children": [{"name": "content", "position": {"x": 7, "y": 3}, "components": {"Rectangle": {}}}]})");
    SceneObject& content = scene.At("content");
    content.rectangle()->sizeDelta = Vector2{static_cast<float>(test_case.width), 10};
    for (int showing = 0; showing < 2; ++showing) {
      RunFrames(1);
      EXPECT_EQ(content.position, (Vector3{test_case.start_x, 3, 0})) << test_case.width;
      RunFrames(10);
      EXPECT_NEAR(content.position->x, test_case.start_x, 1e-3) << "the content does not move in the first second";
      RunFrames(50);
      EXPECT_NEAR(content.position->x, test_case.x_after_six_seconds, 1e-2);
      RunFrames(55);  // by now, wide content has scrolled out of the frame, and is back at its start
      EXPECT_NEAR(content.position->x, test_case.start_x, 1e-2);
      RunFrames(30);
      scene->SetActive(false);
      scene->SetActive(true);
    }
  }
}

TEST(PushMessagingInitTest, SubscribesAndKeepsTheToken) {
  const auto token = [] { return DeviceConfigManager::Instance().GetString("FCM_TOKEN", "none"); };
  const auto subscription_count = [] {
    return std::ranges::count(StandIns::Instance().calls, "Push: subscribe to ALL");
  };
  StandIns::Reset();
  StandIns::Instance().push_token = "first";
  {
    Scene scene(R"({"name": "push", "components": {"PushMessagingInit": {}}})");
    RunFrames(4);
    EXPECT_EQ(scene->Get<PushMessagingInit>()->app, "default");
    EXPECT_EQ(subscription_count(), 1);
    EXPECT_EQ(token(), "first");
  }
  engine::Services::Push().TokenReceived("renewed");
  EXPECT_EQ(token(), "renewed");

  StandIns::Reset();
  StandIns::Instance().push_status = "ServiceMissing";
  std::string log;
  Scene scene(R"({"name": "push", "components": {"PushMessagingInit": {}}})");
  const Action<engine::LogKind, std::string> collect_errors(&*scene, [&](engine::LogKind kind, std::string line) {
    if (kind == engine::LogKind::Error) log += line;
  });
  engine::logged.Add(collect_errors);
  RunFrames(4);
  engine::logged.Remove(collect_errors);
  EXPECT_NE(log.find("ServiceMissing"), log.npos);
  EXPECT_EQ(subscription_count(), 0);
  EXPECT_EQ(scene->Get<PushMessagingInit>()->app, "");
  StandIns::Reset();
  DeviceConfigManager::Instance().DeleteKey("FCM_TOKEN");
}
