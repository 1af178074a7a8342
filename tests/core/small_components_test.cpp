#include "app/push_messaging_init.h"
#include "core/device_config_manager.h"
#include "core/flow_ui.h"
#include "core/glitch_control.h"
#include "engine/random.h"
#include "engine/services_stand_ins.h"
#include "tests/support.h"

using engine::Random, engine::StandIns;
using tests::RunFrames, tests::Scene;

static constexpr const char* Hologram =
    R"({"name": "hologram", "components": {"Picture": {"material": {"_GlowIntensity": 2}}, "GlitchControl": {}}})";

static bool IsGlitching(const Picture& picture) { return picture.Material("_GlitchIntensity") > 0; }

// Shows a hologram for 100 seconds, and returns the number of its glitches.
static int CountGlitches(float chance) {
  Scene scene(Hologram);
  scene->Get<GlitchControl>()->glitchChance = chance;
  const auto& picture = *scene->Get<Picture>();
  int glitches = 0;
  for (int frame = 0; frame < 10'000; ++frame) {
    const bool was_glitching = IsGlitching(picture);
    RunFrames(1, 0.01f);
    glitches += IsGlitching(picture) && !was_glitching;
    const float glow = picture.Material("_GlowIntensity");
    if (IsGlitching(picture))
      EXPECT_TRUE(glow >= 0.28f && glow <= 0.88f) << glow;
    else
      EXPECT_EQ(glow, 2);
  }
  return glitches;
}

TEST(GlitchControlTest, FlickersByChance) {
  Random::Seed(5);
  EXPECT_EQ(CountGlitches(0), 0);
  // The chance is the probability that a glitch of about 0.08 seconds follows a pause of 0.1 seconds. With a chance of
  // 0.1, there are ten pauses for each glitch, so there are about 100 / (1 + 0.08) = 92 glitches. With a chance of 1,
  // there are about 100 / (0.1 + 0.08) = 550 glitches.
  EXPECT_NEAR(CountGlitches(0.1f), 92, 30);
  EXPECT_NEAR(CountGlitches(1), 550, 25);
}

TEST(GlitchControlTest, HidingTheObjectDuringAGlitchRestoresTheGlow) {
  Scene scene(Hologram);
  scene->Get<GlitchControl>()->glitchChance = 1;
  const auto& picture = *scene->Get<Picture>();
  for (int i = 0; i < 20 && !IsGlitching(picture); ++i) RunFrames(1, 0.01f);
  scene->SetActive(false);
  EXPECT_EQ(picture.Material("_GlowIntensity"), 2);
  scene->SetActive(true);
  RunFrames(1, 0.01f);
  EXPECT_TRUE(IsGlitching(picture)) << "the glitches must go on when the object is shown again";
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

static auto SubscriptionCount() { return std::ranges::count(StandIns::Instance().calls, "Push: subscribe to ALL"); }

TEST(PushMessagingInitTest, SubscribesAndKeepsTheToken) {
  const auto token = [] { return DeviceConfigManager::Instance().GetString("FCM_TOKEN", "none"); };
  StandIns::Reset();
  StandIns::Instance().push_token = "first";
  {
    Scene scene(R"({"name": "push", "components": {"PushMessagingInit": {}}})");
    RunFrames(4);
    EXPECT_EQ(scene->Get<PushMessagingInit>()->app, "default");
    EXPECT_EQ(SubscriptionCount(), 1);
    EXPECT_EQ(token(), "first");
  }
  engine::Services::Push().TokenReceived("renewed");
  EXPECT_EQ(token(), "renewed");
  StandIns::Reset();
  DeviceConfigManager::Instance().DeleteKey("FCM_TOKEN");
}

TEST(PushMessagingInitTest, SubscribesToNothingWithoutTheMessagingService) {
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
  EXPECT_EQ(SubscriptionCount(), 0);
  EXPECT_EQ(scene->Get<PushMessagingInit>()->app, "");
  StandIns::Reset();
}
