#include "engine/scenes.h"

#include "tests/content.h"
#include "tests/support.h"

using engine::SceneLoad, engine::Scenes;

namespace {

// Records "+aOne" when it is created on the object `a` while the scene One is active, and "-a" when it is destroyed.
struct CallRecorder : Component {
  static inline std::string calls;
  void OnCreated() override { calls += "+" + object().name + Scenes::ActiveName() + " "; }
  void OnDestroyed() override { calls += "-" + object().name + " "; }
};

std::string SceneWith(const std::string& object) {
  return R"({"name": "any", "children": [{"name": ")" + object + R"(", "components": {"CallRecorder": {}}}]})";
}

}  // namespace
COMPONENT(CallRecorder, Component) {}

struct ScenesTest : testing::Test {
  const tests::BuiltInAssets built_in{{{"Scenes/One.scene", SceneWith("a")}, {"Scenes/Two.scene", SceneWith("b")},
      {"Scenes/Faulty.scene", R"({"name": "any", "components": {"CallRecorder": {"misspelt": 1}}})"},
      {"Scenes/Bare.scene", "{}"}}};
  void SetUp() override { CallRecorder::calls.clear(); }
  ~ScenesTest() override { Scenes::Load("Bare"); }
  static std::string TakeCalls() { return std::exchange(CallRecorder::calls, {}); }
};

TEST_F(ScenesTest, ALoadReplacesAllScenesAtOnce) {
  EXPECT_FALSE(Scenes::Load("Three"));
  EXPECT_TRUE(Scenes::Load("One"));
  EXPECT_TRUE(Scenes::Load("Two"));
  EXPECT_EQ(TakeCalls(), "+aOne -a +bTwo ");
  EXPECT_THROW(Scenes::Load("Faulty"), std::runtime_error);
  EXPECT_EQ(Scenes::Loaded(), List<std::string>{"Two"});
  EXPECT_EQ(TakeCalls(), "");
  EXPECT_EQ(Scenes::BuiltIn(), (List<std::string>{"One", "Two", "Faulty", "Bare"}));
  EXPECT_TRUE(Scenes::CanLoad("Bare"));
  EXPECT_FALSE(Scenes::CanLoad("Three"));
}

TEST_F(ScenesTest, ASceneCanBeLoadedGraduallyAndAddedToAnother) {
  Scenes::Load("One");
  EXPECT_EQ(Scenes::LoadOverFrames("Three"), nullptr);
  const Shared<SceneLoad> added = Scenes::LoadOverFrames("Two", /*additive=*/true);
  EXPECT_EQ(added->progress, 0);
  for (int i = 0; i < 5 && !added->done; ++i) tests::RunFrames(1);
  EXPECT_TRUE(added->done);
  EXPECT_FALSE(added->failed);
  EXPECT_EQ(TakeCalls(), "+aOne +bOne ");
  EXPECT_EQ(Scenes::Loaded(), (List<std::string>{"One", "Two"}));
  Scenes::Merge("Two");
  EXPECT_EQ(Scenes::Loaded(), List<std::string>{"One"});
  EXPECT_TRUE(Scenes::Active().Find("b"));
  EXPECT_EQ(TakeCalls(), "");

  tests::ExpectFault("no field misspelt");
  const Shared<SceneLoad> faulty = Scenes::LoadOverFrames("Faulty");
  tests::RunFrames(3);
  EXPECT_TRUE(faulty->done);
  EXPECT_TRUE(faulty->failed);
  const Shared<SceneLoad> cancelled = Scenes::LoadOverFrames("One");
  Scenes::Load("Two");
  tests::RunFrames(3);
  EXPECT_TRUE(cancelled->done);
  EXPECT_EQ(TakeCalls(), "-a -b +bTwo ");
}

TEST_F(ScenesTest, KeepingAChildAlsoKeepsItsParent) {
  Scenes::Load("One");
  SceneObject& below = Scenes::Active().Find("a")->AddChild("below");
  Scenes::Keep(below);
  const Ref<SceneObject> other = &Scenes::Active().AddChild("other");
  Scenes::Load("Two");
  EXPECT_TRUE(below.Shown());
  EXPECT_FALSE(other);
  EXPECT_EQ(TakeCalls(), "+aOne +bTwo ");
  below.parent()->Destroy();
}
